import './results-page.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { getDataFromToken, PublicResults } from '#model/played/public-results.ts';
import { pageClient } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { setDefaultLanguage } from '#ui/interface-language.ts';
import { currentPage } from '#ui/navigation.ts';
import { Card } from '../ui/card.tsx';
import { Loader } from '../ui/loader.tsx';
import { loadFonts } from '../ui/web-fonts.ts';
import { Results, teamOf } from './results.tsx';

/** Fetches the results once: they no longer change, so they need no subscription. */
async function fetchResults(token?: string, teamId?: string): Promise<PublicResults | undefined> {
  const { connection } = pageClient();
  try {
    return await remote<typeof getDataFromToken>('getDataFromToken')(token, teamId);
  } catch (error) {
    console.warn(error);
    return undefined;
  } finally {
    connection.close();
  }
}

/** The page with the results of a game, for people with its public link. */
export default observer(function Download() {
  const { token, teamId } = currentPage().query;
  // Nothing while the answer is on its way.
  const [answer, setAnswer] = useState<{ results?: PublicResults }>();
  useEffect(() => {
    let isGone = false;
    void fetchResults(token, teamId).then(async results => {
      if (results) {
        await setDefaultLanguage(results.group, teamOf(results, teamId));
        if (results.theme?.newTheme) loadFonts(results.theme.newTheme);
      }
      if (!isGone) setAnswer({ results });
    });
    return () => {
      isGone = true;
      // Other pages need the connection again.
      pageClient().connection.reconnect();
    };
  }, [token, teamId]);

  if (!answer) return <Loader />;
  if (answer.results) return <Results results={answer.results} teamId={teamId} />;
  return (
    <div className="results" style={themeProvider.background(null)}>
      <main>
        <Card>{i18n.__('download_nothing_found')}</Card>
      </main>
    </div>
  );
});
