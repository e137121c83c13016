import './player-frame.css';
import { type ReactNode, useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { pageClient } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { Dialogs } from '#player/ui/dialogs.tsx';
import { Icon } from '#ui/icon.tsx';
import { askForUpdate } from './update-check.ts';

/** Stands in place of everything: there is no way on but the new build. */
const ForceUpdate = () => (
  <main className="updateContainer">
    <h2>{i18n.__('update_required_caption')}</h2>
    <p>{i18n.__('update_required_description')}</p>
    <Icon name="download" size="170pt" />
  </main>
);

/** The frame of the newer player interface. In the phone app it asks once whether this build may go on. */
export function PlayerFrame({ children }: { children: ReactNode }) {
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
}
