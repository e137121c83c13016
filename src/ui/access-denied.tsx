import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { applyText } from '#core/colour-classes.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { pageClient } from '#platform/client/page.ts';
import { playerTheme } from './current-theme.ts';
import { CentredLoading } from './layouts.tsx';
import { goTo, pathTo } from './navigation.ts';

const millisecondsToRead = 2500;

/** Turns away whoever may not see a page, once it is known who that is. */
export const AccessDenied = observer(() => {
  const isKnown = !pageClient().loggingIn;
  useEffect(() => {
    if (!isKnown) return;
    const timer = setTimeout(() => goTo('home'), millisecondsToRead);
    return () => clearTimeout(timer);
  }, [isKnown]);
  if (!isKnown) return <CentredLoading />;

  const theme = playerTheme();
  return (
    <div className="status-screen" lang="nl">
      <header className={theme?.topBar}>
        <h1 className={applyText(theme?.textTopBar)}>{fixed.pageNotAccessible}</h1>
      </header>
      <main className={`${theme?.background ?? ''} ${applyText(theme?.text)}`}>
        <img src="/images/logo-trovel.png" alt="" width="120" height="120" />
        <h2>{fixed.accessDenied}</h2>
        <p>{fixed.accessDeniedWhy}</p>
        <p>
          {fixed.ledOnByItself}
          <br />
          <a id="return" href={pathTo('home')}>
            {fixed.goOn}
          </a>
        </p>
      </main>
    </div>
  );
});
