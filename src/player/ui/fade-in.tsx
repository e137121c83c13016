import './fade-in.css';
import type { ComponentProps } from 'react';

/** Fades in what it holds when that is first shown. */
export const FadeIn = ({ className = '', ...element }: ComponentProps<'div'>) => (
  <div {...element} className={`fadeIn ${className}`} />
);
