import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { DeleteButton } from '#admin/ui/form-end.tsx';
import { isSure } from '#admin/ui/is-sure.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { removeGameType } from '#model/content/game-type-operations.ts';
import { gameCount } from '#model/places/location-operations.ts';
import { clientState } from '#platform/client/page.ts';
import { gameCount as locationCount } from '#ui/client-state.ts';
import { tell } from '#ui/kit/dialogs.tsx';
import { goTo } from '#ui/navigation.ts';

async function remove(gameTypeId: string, locations: number | undefined): Promise<void> {
  if (!(await isSure(i18n.__('admin_gametype_delete_warning', { count: locations ?? '?' })))) return;
  try {
    await removeGameType(gameTypeId);
    // Its Locations are found among all alone now.
    gameCount().then(count => clientState.set(locationCount, count), console.warn);
    void tell({
      kind: 'success',
      title: i18n.__('admin_alert_deleted'),
      text: i18n.__('admin_alert_application_deleted'),
    });
  } catch {
    void tell({ kind: 'error', title: i18n.__('admin_errors_deleting'), text: i18n.__('admin_errors_tryagain') });
  }
  goTo('adminMain');
}

/** Removes a game type; Locations keep their copies of it. */
export const RemoveButton = observer(({ gameTypeId }: { gameTypeId: string }) => {
  const [locations, setLocations] = useState<number>();
  useEffect(() => void gameCount(gameTypeId).then(found => setLocations(found.gameCount), console.warn), [gameTypeId]);
  return <DeleteButton id="removeGameType" onClick={() => void remove(gameTypeId, locations)} />;
});
