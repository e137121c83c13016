import './player-frame.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { pageClient } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { lookOf } from '#player/game-theme.ts';
import { Dialogs } from '#player/ui/dialogs.tsx';
import { ConnectionError } from '#ui/connection-error.tsx';
import { playerTheme } from '#ui/current-theme.ts';
import { Icon } from '#ui/icon.tsx';
import { CentredLoading } from '#ui/layouts.tsx';
import { askForUpdate } from './update-check.ts';

/** Takes the place of everything: there is no way on but the new build. */
const ForceUpdate = observer(() => (
  <main className="updateContainer">
    <h2>{i18n.__('update_required_caption')}</h2>
    <p>{i18n.__('update_required_description')}</p>
    <Icon name="download" size="170pt" />
  </main>
));

/** The frame of the newer player interface. In the phone app it asks once whether this build may go on. */
export const PlayerFrame = observer(({ children }: { children: ReactNode }) => {
  const [updateRequired, setUpdateRequired] = useState(false);
  useEffect(() => {
    if (phone.isApp) void askForUpdate(pageClient()).then(answer => setUpdateRequired(answer ?? false));
  }, []);
  return (
    <div className="App">
      {updateRequired ? (
        <ForceUpdate />
      ) : (
        <>
          {children}
          <Dialogs />
        </>
      )}
    </div>
  );
});

/** The frame of the pages on the way into a game. Pages within a game have a banner of their own. */
export const EntryFrame = observer(({ children }: { children: ReactNode }) => (
  <PlayerFrame>
    <ConnectionError />
    {children}
  </PlayerFrame>
));

/** A part of the player interface that is on its way, on the ground of the pages around it. */
export const PlayerLoading = observer(() => {
  const theme = playerTheme();
  return (
    <div style={themeProvider.background(theme && lookOf(theme))}>
      <CentredLoading />
    </div>
  );
});
