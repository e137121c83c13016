import { Text } from '@mantine/core';
import Repeat from 'lucide-react/icons/repeat';
import { observer } from 'mobx-react-lite';
import { SortablePanels } from '#admin/ui/sortable-panels.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { Action } from '#model/content/actions.ts';
import type { Trigger } from '#model/content/triggers.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { activeAction } from '../gametype/editor-state.ts';
import { AdminAddAction } from './action-form.tsx';
import { ActionInfo } from './action-info.tsx';
import { noteOf } from './action-notes.ts';
import { actionSummary, captionOf } from './action-summary.ts';
import { draftName, editedHome, getActions, getEventById, getProperties } from './editing-level.ts';

/** Whether an action is one of a quiz. Where it works on another trigger, that one counts, not its own. */
const isQuiz = ({ targetEventId }: Action, trigger: Trigger): boolean =>
  !!(getEventById(targetEventId) ?? trigger).genericProperties.eventQuizMode;

function noteFor(action: Action, trigger: Trigger) {
  const property = getProperties().find(({ _id }) => _id === action.property);
  return noteOf(action, {
    isQuiz: isQuiz(action, trigger),
    isCopy: editedHome().level !== 'gameType',
    property: property?.propertyName[clientState.get(editingLang) ?? ''] ?? '',
  });
}

const Head = observer(({ action }: { action: Action }) => (
  <>
    <Text truncate>{captionOf(action)}</Text>
    <Text truncate fz="sm" c="dimmed">
      {actionSummary(action)}
    </Text>
  </>
));

interface ActionPanelsProps {
  trigger: Trigger;
  /** Stores a new order of the actions; copies keep that of their game type. */
  onSort?(ids: string[]): Promise<unknown>;
}

/** What happens when a trigger fires, from first to last: where the chain waits, a sign says for what. */
export const ActionPanels = observer(({ trigger, onSort }: ActionPanelsProps) => (
  <div className={trigger.genericProperties.eventMultiUse ? 'action-loop' : undefined}>
    <SortablePanels
      items={getActions(trigger._id)}
      nameOf={captionOf}
      head={action => <Head action={action} />}
      panel={action => <AdminAddAction action={action} />}
      leadsTo={(action, about) => about === draftName(action)}
      aside={action => <ActionInfo text={noteFor(action, trigger)?.text} hasNext={!!action.nextActions.default} />}
      className={action => `${noteFor(action, trigger)?.mark ?? ''} ${isQuiz(action, trigger) ? 'quiz' : ''}`}
      opened={clientState.get(activeAction)}
      onOpen={id => clientState.set(activeAction, id)}
      onSort={onSort}
    />
    {trigger.genericProperties.eventMultiUse && (
      <ActionInfo text={i18n.__('admin_gametype_actions_info_multi_use')} sign={Repeat} />
    )}
  </div>
));
