/*
 * Lists the actions of the open trigger, under a help line or a note that there are none. The
 * trigger comes from the client state, and its actions go on to the sortable panels.
 */
import { Group } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { Quiet } from '#admin/ui/quiet.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { changeGameTypeEventActionSequence } from '#model/content/action-operations.ts';
import type { GameType } from '#model/content/game-types.ts';
import { clientState } from '#platform/client/page.ts';
import { userHasWritePermission } from '#ui/rights.ts';
import { activeEvent } from '../gametype/editor-state.ts';
import { ActionInfo } from './action-info.tsx';
import { ActionPanels } from './action-panels.tsx';
import { getActions, getEventById } from './editing-level.ts';

/** The actions of the trigger that is open beside them. */
export const AdminActionOverview = observer(({ gameType }: { gameType: GameType }) => {
  const trigger = getEventById(clientState.get(activeEvent));
  // The page already says that a trigger has to be opened.
  if (!trigger) return null;
  // The key mounts the panels afresh for another trigger, so no state inside them carries over.
  // Without write permission for the game type `onSort` is undefined, and no new order can be
  // stored from here.
  return (
    <>
      {getActions(trigger._id).length ? (
        <Group id="help" gap={4} wrap="nowrap">
          <ActionInfo text={i18n.__('admin_gametype_actions_helptext')} />
          <Quiet>{i18n.__('admin_gametype_actions_help_caption')}</Quiet>
        </Group>
      ) : (
        <Quiet>{i18n.__('admin_gametype_actions_none')}</Quiet>
      )}
      <ActionPanels
        key={trigger._id}
        trigger={trigger}
        onSort={userHasWritePermission(gameType) ? changeGameTypeEventActionSequence : undefined}
      />
    </>
  );
});
