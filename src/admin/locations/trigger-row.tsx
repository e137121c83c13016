import { Badge, Group, Text, UnstyledButton } from '@mantine/core';
import Eye from 'lucide-react/icons/eye';
import EyeOff from 'lucide-react/icons/eye-off';
import MapPin from 'lucide-react/icons/map-pin';
import MapPinOff from 'lucide-react/icons/map-pin-off';
import Pencil from 'lucide-react/icons/pencil';
import { observer } from 'mobx-react-lite';
import { isSure } from '#admin/ui/is-sure.ts';
import { UnsavedMark } from '#admin/ui/unsaved.tsx';
import { isSamePlace } from '#core/geometry.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { Marked } from '#core/i18n/keys.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import { addEventLatLng, hideEvent, removeEventLatLng } from '#model/places/copied-triggers.ts';
import { clientState } from '#platform/client/page.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { draftName, getActions } from '../actions/editing-level.ts';
import { ListedName } from '../gametype/listed-name.tsx';
import { KindBadge, TriggerIcon, triggerName } from '../gametype/trigger-signs.tsx';
import { currentPos } from '../map/current-pos.ts';
import { changeEdited, textsDraft } from './edited-game.ts';

interface TriggerProps {
  trigger: TriggerCopy;
}

/** Says where a trigger on the map gets its place, as long as it has none. */
const Placement = observer(({ trigger: { latlng, genericProperties } }: TriggerProps) => {
  if (latlng) return null;
  const places = {
    manual: i18n.__('admin_rollout_trigger_unplaced'),
    random_login: i18n.__('admin_gametype_triggers_latlng_placement_random'),
    user: i18n.__('admin_gametype_triggers_latlng_placement_user'),
  };
  return (
    <Text fz="xs" c="dimmed">
      {places[genericProperties.eventPlacement ?? 'manual']}
    </Text>
  );
});

/** Puts a trigger where the map has its target, and takes it away again. */
const PlaceButtons = observer(({ trigger }: TriggerProps) => {
  const { _id, latlng, genericProperties } = trigger;
  if (!latlng && genericProperties.eventPlacement && genericProperties.eventPlacement !== 'manual') return null;
  const losesItsPlace = (confirm: Marked) =>
    isSure(i18n.__('admin_rollout_trigger_take_off_warning', { name: triggerName(trigger) }), confirm);
  const place = async () => {
    // Read only now: a click on the map would draw the rows of all triggers anew.
    const target = clientState.get(currentPos);
    if (!target) return;
    const isMoved = latlng && !isSamePlace(latlng, target);
    if (isMoved && !(await losesItsPlace(i18n.__('admin_rollout_trigger_place')))) return;
    changeEdited((targetId, ofGroup) => addEventLatLng(targetId, _id, target, ofGroup));
  };
  const takeOff = async () => {
    if (!(await losesItsPlace(i18n.__('admin_rollout_trigger_take_off')))) return;
    changeEdited((targetId, ofGroup) => removeEventLatLng(targetId, _id, ofGroup));
  };
  return (
    <>
      {latlng && (
        <SignButton
          label={`${i18n.__('admin_rollout_trigger_take_off')}: ${triggerName(trigger)}`}
          sign={MapPinOff}
          size="md"
          onClick={() => void takeOff()}
        />
      )}
      <SignButton
        label={`${i18n.__('admin_rollout_trigger_place')}: ${triggerName(trigger)}`}
        sign={MapPin}
        size="md"
        variant={latlng ? 'subtle' : 'light'}
        color={latlng ? 'gray' : 'accent'}
        onClick={() => void place()}
      />
    </>
  );
});

/** Hides a button from the players' screen, or shows it. */
const HideButton = observer(({ trigger }: TriggerProps) => {
  const { _id, hidden = false } = trigger;
  const change = () => changeEdited((targetId, ofGroup) => hideEvent(targetId, _id, !hidden, ofGroup));
  return (
    <SignButton
      label={`${i18n.__(hidden ? 'admin_gametype_triggers_unhide' : 'admin_gametype_triggers_hide')}: ${triggerName(trigger)}`}
      sign={hidden ? EyeOff : Eye}
      size="md"
      variant={hidden ? 'light' : 'subtle'}
      color={hidden ? 'red' : 'gray'}
      onClick={change}
    />
  );
});

/** Whether unsaved changes belong to the trigger: its texts and its actions have forms. */
const isDraftOf = (trigger: TriggerCopy, about: string): boolean =>
  about === textsDraft(trigger) || getActions(trigger._id).some(action => draftName(action) === about);

interface TriggerRowProps extends TriggerProps {
  /** Opens the trigger's texts and actions. */
  onEdit(): void;
}

/** A trigger of the game that is edited, with the settings that this place can change. */
export const TriggerRow = observer(({ trigger, onEdit }: TriggerRowProps) => {
  const { eventType, latlng, hidden } = trigger;
  const name = eventType === 'login' ? triggerName(trigger) : <ListedName record={trigger} field="eventName" />;
  return (
    <li>
      <Group gap="xs" wrap="nowrap" flex={1} miw={0} opacity={hidden ? 0.5 : 1}>
        <TriggerIcon trigger={trigger} />
        <div className="trigger-name" title={triggerName(trigger)}>
          {latlng ? <UnstyledButton onClick={() => clientState.set(currentPos, latlng)}>{name}</UnstyledButton> : name}
          {eventType === 'latlng' && <Placement trigger={trigger} />}
        </div>
        <KindBadge trigger={trigger} />
        {eventType === 'user' && (
          <Badge
            variant="light"
            color="gray"
            tt="none"
            flex="none"
            title={i18n.__('admin_gametype_triggers_user_explanation')}
          >
            {i18n.__('admin_gametype_triggers_user')}
          </Badge>
        )}
      </Group>
      <Group gap={2} wrap="nowrap">
        <UnsavedMark leadsTo={about => isDraftOf(trigger, about)} />
        {eventType === 'latlng' && <PlaceButtons trigger={trigger} />}
        {eventType === 'user' && <HideButton trigger={trigger} />}
        <SignButton
          label={`${i18n.__('admin_rollout_edit_actions')}: ${triggerName(trigger)}`}
          sign={Pencil}
          size="md"
          onClick={onEdit}
        />
      </Group>
    </li>
  );
});
