import { Alert, Anchor, Group } from '@mantine/core';
import Info from 'lucide-react/icons/info';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { GameTypeEventActions } from '#model/content/actions.ts';
import type { GameType } from '#model/content/game-types.ts';
import { GameTypeProperties } from '#model/content/properties.ts';
import { GameTypeEvents } from '#model/content/triggers.ts';
import { Games } from '#model/places/locations.ts';
import { hasAny } from '#model/push/lacks.ts';
import type { OutdatedLocation } from '#model/push/push-operations.ts';
import { pathTo } from '#ui/navigation.ts';
import { askWorker } from '#ui/worker.ts';
import { groupsBehind } from '../push/groups-behind.ts';
import { outdatedLocations } from '../push/use-updates.ts';

/** Changes with each save of the game type or of a part of it, and when its Locations get something. */
function stateOf({ _id: gameTypeId, version, lastUpdated }: GameType): string {
  const parts = [GameTypeProperties, GameTypeEvents, GameTypeEventActions, Games].flatMap(collection =>
    collection.live.find({ gameTypeId }).map(part => `${part._id} ${part.lastUpdated}`),
  );
  return [version, lastUpdated, ...parts].join();
}

/** Milliseconds to wait before the server is asked: the parts of a page come one after the other. */
const restMs = 300;

/** Tells which Locations of the game type, and which of their groups, could get its latest changes. */
export const PushNotice = observer(({ gameType }: { gameType: GameType }) => {
  const { _id } = gameType;
  const [outdated, setOutdated] = useState<readonly OutdatedLocation[]>([]);
  const [isClosed, setClosed] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each stored change may leave Locations behind.
  useEffect(() => {
    let isLatest = true;
    const show = (found: readonly OutdatedLocation[]) => isLatest && setOutdated(found);
    const ask = () => askWorker(client => outdatedLocations(_id, client)).then(show, console.warn);
    const timer = setTimeout(ask, restMs);
    return () => {
      clearTimeout(timer);
      isLatest = false;
    };
  }, [_id, stateOf(gameType)]);
  if (!outdated.length || isClosed) return null;
  const count = outdated.filter(({ lacks }) => hasAny(lacks)).length;
  const waiting = [count > 0 && i18n.__('admin_gametype_push_alert', { count }), groupsBehind(outdated)];
  return (
    <Alert color="yellow" icon={<Info aria-hidden />} withCloseButton onClose={() => setClosed(true)}>
      <Group gap="xs">
        {waiting.filter(Boolean).join(' ')}
        <Anchor fz="sm" fw={600} href={pathTo('gametype.push-updates', { _id })}>
          {i18n.__('admin_gametype_push_button')}
        </Anchor>
      </Group>
    </Alert>
  );
});
