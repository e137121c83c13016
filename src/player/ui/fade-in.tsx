import './fade-in.css';
import { observer } from 'mobx-react-lite';
import type { ComponentProps } from 'react';

/** Fades its content in when that is first shown. */
export const FadeIn = observer(({ className = '', ...element }: ComponentProps<'div'>) => (
  <div {...element} className={`fadeIn ${className}`} />
));
