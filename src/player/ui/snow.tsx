import { observer } from 'mobx-react-lite';
import type { Group } from '#model/places/groups.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { loadable } from '#ui/loadable.tsx';

const LetItSnow = loadable(() => import('#ui/snow/let-it-snow.tsx'));

interface SnowProps {
  group: Pick<Group, 'letItSnow'>;
  /** Shows the greeting card, too, for which there is time before the game. */
  hasCard?: boolean;
}

/** Snow in the groups whose customer wants that. */
export const Snow = observer(
  ({ group, hasCard = false }: SnowProps) => group.letItSnow && <LetItSnow app={phone.isApp || !hasCard} />,
);
