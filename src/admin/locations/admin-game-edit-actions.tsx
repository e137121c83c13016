/*
 * Shows the trigger that is open in a Location's game, or in one group's copy of it: its texts, a
 * warning about whose game is being changed, and its actions. The trigger comes from openTrigger,
 * and gameEditModeForGroup tells which group, if any, is being edited. Each action's note is
 * worked out from the action, the trigger and the edited game's properties, and gives both the
 * text beside the panel and the mark in its class. Which action is open is kept in client state,
 * not in the list.
 */
import { Alert, Stack } from '@mantine/core';
import Repeat from 'lucide-react/icons/repeat';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { SortablePanels } from '#admin/ui/sortable-panels.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { Action } from '#model/content/actions.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import { Groups } from '#model/places/groups.ts';
import type { Location } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { AdminAddAction } from '../actions/action-form.tsx';
import { ActionInfo } from '../actions/action-info.tsx';
import { noteOf } from '../actions/action-notes.ts';
import { gameEditModeForGroup, getActions, getEventById, getProperties } from '../actions/editing-level.ts';
import { activeAction } from '../gametype/editor-state.ts';
import { openTrigger } from './edited-game.ts';
import { gameDay } from './game-day.ts';
import { TriggerTexts } from './trigger-texts.tsx';

/** Whose game is being changed: an easy thing to get wrong. */
const Level = observer(({ location }: { location: Location }) => {
  // Without a live group for that id, both the caption and the name below fall back to the
  // Location.
  const group = Groups.live.findOne(clientState.get(gameEditModeForGroup));
  return (
    <Alert color="yellow" icon={<TriangleAlert aria-hidden />}>
      {i18n.__(group ? 'admin_rollout_edit_mode_group' : 'admin_rollout_edit_mode_location')}
      <br />
      <strong>
        {group
          ? `${gameDay(group.groupGameDate)} | ${group.groupName}`
          : fieldTranslateByPriority(location, 'gameName')}
      </strong>
    </Alert>
  );
});

/**
 * The text's key is made from the action type, so a new type needs a text under a key of this
 * form.
 */
const captionOf = ({ actionType }: Action) => i18n.__(`admin_gametype_actions_${actionType}`);

/** An action that works on a trigger goes by that one. */
const isQuiz = ({ targetEventId }: Action, trigger: TriggerCopy): boolean =>
  !!(getEventById(targetEventId) ?? trigger).genericProperties.eventQuizMode;

/**
 * There may be no note for an action, so callers read its text and mark with optional chaining.
 */
function noteFor(action: Action, trigger: TriggerCopy) {
  // The action holds only the property's id, while the note needs its name. An action without a
  // property, or a name missing in the language being edited, gives an empty name instead of
  // failing.
  const property = getProperties().find(({ _id }) => _id === action.property);
  // This page edits the copy that a Location or group has, not the game type, so isCopy is fixed
  // to true.
  return noteOf(action, {
    isQuiz: isQuiz(action, trigger),
    isCopy: true,
    property: property?.propertyName[clientState.get(editingLang) ?? ''] ?? '',
  });
}

/** What happens when the trigger fires. Here actions are changed, never added or moved. */
const ActionList = observer(({ trigger }: { trigger: TriggerCopy }) => (
  <div>
    <SortablePanels
      items={getActions(trigger._id)}
      nameOf={captionOf}
      head={captionOf}
      panel={action => <AdminAddAction action={action} />}
      aside={action => <ActionInfo text={noteFor(action, trigger)?.text} hasNext={!!action.nextActions.default} />}
      className={action => `${noteFor(action, trigger)?.mark ?? ''} ${isQuiz(action, trigger) ? 'quiz' : ''}`}
      opened={clientState.get(activeAction)}
      onOpen={id => clientState.set(activeAction, id)}
    />
    {trigger.genericProperties.eventMultiUse && (
      <ActionInfo text={i18n.__('admin_gametype_actions_info_multi_use')} sign={Repeat} />
    )}
  </div>
));

/** The open trigger's texts and actions, as the Location has them, or the group whose game is edited. */
export const AdminGameEditActions = observer(({ location }: { location: Location }) => {
  // Kept here and not in TriggerTexts, which is mounted anew for each trigger. That way the texts
  // stay unfolded while one goes from trigger to trigger.
  const [showsTexts, setShowsTexts] = useState(false);
  // Undefined while no trigger is chosen or the game's events have not arrived; then only the
  // warning shows.
  const trigger = openTrigger();
  // Part of both keys below. Going from the Location to a group mounts the form and the list anew
  // even if the trigger's id stays the same, so local state of one game's form can't end up in the
  // other's.
  const level = clientState.get(gameEditModeForGroup);
  // A login trigger gets no form for texts, but its actions are listed like those of other
  // triggers.
  return (
    <Stack>
      {trigger && trigger.eventType !== 'login' && (
        <TriggerTexts
          key={`${level} ${trigger._id}`}
          trigger={trigger}
          isOpen={showsTexts}
          toggle={() => setShowsTexts(!showsTexts)}
        />
      )}
      <Level location={location} />
      {trigger && <ActionList key={`${level} ${trigger._id}`} trigger={trigger} />}
    </Stack>
  );
});
