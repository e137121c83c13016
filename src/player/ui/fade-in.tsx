import './fade-in.css';
import type { HTMLAttributes } from 'react';

/** Fades in what it holds when that is first shown. */
export const FadeIn = ({ className = '', ...element }: HTMLAttributes<HTMLDivElement>) => (
  <div {...element} className={`fadeIn ${className}`} />
);
