import { observer } from 'mobx-react-lite';
import { SortablePanels } from '#admin/ui/sortable-panels.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { changeGameTypeEventActionSequence } from '#model/content/action-operations.ts';
import type { Action } from '#model/content/actions.ts';
import type { GameType } from '#model/content/game-types.ts';
import { clientState } from '#platform/client/page.ts';
import { userHasWritePermission } from '#ui/rights.ts';
import { activeAction, activeEvent } from '../gametype/editor-state.ts';
import { AdminAddAction } from './action-form.tsx';
import { getActions } from './editing-level.ts';

const captionOf = ({ actionType }: Action) => i18n.__(`admin_gametype_actions_${actionType}`);

/** The actions of the open trigger in the order in which they happen. */
export const AdminActionOverview = observer(({ gameType }: { gameType: GameType }) => (
  <SortablePanels
    items={getActions(clientState.get(activeEvent))}
    nameOf={captionOf}
    head={captionOf}
    panel={action => <AdminAddAction action={action} />}
    opened={clientState.get(activeAction)}
    onOpen={id => clientState.set(activeAction, id)}
    onSort={userHasWritePermission(gameType) ? changeGameTypeEventActionSequence : undefined}
  />
));
