import './login-page.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { Loader } from '../ui/loader.tsx';
import { openServerPage } from '../ui/server-page.ts';
import { ThemeContext } from '../ui/theme.ts';
import { Trail } from '../ui/trail.tsx';
import { editionLook } from './edition-look.ts';

/** Taps on the logo from which on it tells more. */
const tellingTap = 5;

interface LoginFrameProps {
  /** The page, as editions have a look of their own for each. */
  screen: 'login' | 'booking';
  editionKey: string | undefined;
  processing?: boolean;
  /** A game is being opened: the page shows no form. */
  opening?: boolean;
  /** The content that takes the place of the page. */
  inPlace?: ReactNode;
  onTellingTap?(): void;
  children: ReactNode;
}

/** The frame of the forms at the players' doors: the look of the edition, its logo, and the links below. */
export const LoginFrame = observer(
  ({ screen, editionKey, processing, opening, inPlace, ...frame }: LoginFrameProps) => {
    const [logoClicks, setLogoClicks] = useState(0);
    const { className, theme } = editionLook(editionKey, screen);
    const logoClicked = () => {
      setLogoClicks(logoClicks + 1);
      if (logoClicks + 1 >= tellingTap) frame.onTellingTap?.();
    };
    return (
      <ThemeContext value={theme}>
        <div className={`loginContainer ${className}`}>
          <main className={inPlace ? 'hidden' : ''} style={themeProvider.background(theme)}>
            <Trail />
            <button type="button" className="logo" onClick={logoClicked}>
              <img src="/images/logo-trovel.png" alt={fixed.logo} width="112" height="112" />
            </button>
            {frame.children}
            <footer className={processing ? 'disabled' : 'active'}>
              {logoClicks >= tellingTap && <span>{publicSettings().build} | </span>}
              <button type="button" className="textLink" onClick={() => openServerPage('privacy')}>
                {fixed.privacyPolicy}
              </button>
              {'\u00a0|\u00a0'}
              <button type="button" className="textLink" onClick={() => openServerPage('cookies')}>
                {fixed.cookies}
              </button>
            </footer>
          </main>
          {inPlace}
          {opening ? (
            <div className="opening" style={themeProvider.background(theme)}>
              <Loader />
            </div>
          ) : (
            processing && <Loader />
          )}
        </div>
      </ThemeContext>
    );
  },
);
