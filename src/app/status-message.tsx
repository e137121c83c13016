import './status-message.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { PlayerTheme } from '#core/styles/theme-values.ts';

interface StatusMessageProps {
  caption: string;
  text?: string;
  theme?: PlayerTheme;
  /** Links and buttons that lead on. */
  children: ReactNode;
}

/** A screen with a short text in place of a page. */
export const StatusMessage = observer(({ caption, text, theme, children }: StatusMessageProps) => (
  <main className="status-message" style={themeProvider.background(theme)}>
    <h1 style={themeProvider.heading(theme)}>{caption}</h1>
    {text && <p>{text}</p>}
    {children}
  </main>
));
