import { Alert, Anchor, Group } from '@mantine/core';
import Info from 'lucide-react/icons/info';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { GameType } from '#model/content/game-types.ts';
import type { checkPushUpdatesAvailable } from '#model/push/push-operations.ts';
import { remote } from '#platform/client/remote.ts';
import { pathTo } from '#ui/navigation.ts';
import { askWorker } from '#ui/worker.ts';

async function countOutdated(gameTypeId: string): Promise<number> {
  const outdated = await askWorker(client =>
    remote<typeof checkPushUpdatesAvailable>('checkPushUpdatesAvailable', { client })('all', gameTypeId, null),
  );
  return Array.isArray(outdated) ? outdated.length : 0;
}

/** Tells that Locations of the game type could get its latest changes. */
export const PushNotice = observer(({ gameType: { _id, version } }: { gameType: GameType }) => {
  const [count, setCount] = useState(0);
  const [isClosed, setClosed] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each stored change may leave Locations behind.
  useEffect(() => void countOutdated(_id).then(setCount, console.warn), [_id, version]);
  if (!count || isClosed) return null;
  return (
    <Alert color="yellow" icon={<Info aria-hidden />} withCloseButton onClose={() => setClosed(true)}>
      <Group gap="xs">
        {i18n.__('admin_gametype_push_alert', { count })}
        <Anchor fz="sm" fw={600} href={pathTo('gametype.push-updates', { _id })}>
          {i18n.__('admin_gametype_push_button')}
        </Anchor>
      </Group>
    </Alert>
  );
});
