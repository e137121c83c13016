import './page.css';
import type { ReactNode } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { goBack } from '#core/navigation.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { Icon } from '#ui/icon.tsx';
import { FadeIn } from './fade-in.tsx';
import { useTheme } from './theme.ts';

interface PageProps {
  title?: string;
  /** Where the back button leads; else to the page that the route names. */
  onBack?(): void;
  children: ReactNode;
}

/** A page over the map: its way back and its title above what it shows. */
export function Page({ title, onBack = goBack, children }: PageProps) {
  const theme = useTheme();
  return (
    <FadeIn className="playerPage">
      <header>
        <button type="button" className="backButton" style={themeProvider.backButton(theme)} onClick={onBack}>
          <Icon name="back" size={28} label={i18n.__('back_linktext')} />
        </button>
        {title && <h1 style={themeProvider.heading(theme)}>{title}</h1>}
      </header>
      <main>{children}</main>
    </FadeIn>
  );
}
