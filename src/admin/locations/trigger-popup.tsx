import { ActionIcon, Button, Group, Text } from '@mantine/core';
import Minus from 'lucide-react/icons/minus';
import Pencil from 'lucide-react/icons/pencil';
import Plus from 'lucide-react/icons/plus';
import Save from 'lucide-react/icons/save';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useId, useState } from 'react';
import { NumberField } from '#admin/ui/number-field.tsx';
import type { Typed } from '#admin/ui/typed-number.ts';
import { trimGeoLocation } from '#core/geometry.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { radiusOf } from '#model/content/trigger-radius.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import { setEventRadius } from '#model/places/copied-triggers.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { MapPopup } from '../map/map-popup.tsx';
import { changeEdited } from './edited-game.ts';
import { steppedRadius, typedRadius } from './trigger-radius.ts';

interface EventPopupProps {
  trigger: TriggerCopy;
  close(): void;
  /** Opens the trigger's texts and actions. */
  openActions(): void;
}

/** The pop-up of a trigger's marker: its place, and its radius to be changed. */
export const EventPopup = observer(({ trigger, close, openActions }: EventPopupProps) => {
  const [typed, setTyped] = useState<Typed>(radiusOf(trigger));
  const radius = typedRadius(typed);
  const id = useId();

  const step = (by: 1 | -1) => setTyped(steppedRadius(radius ?? radiusOf(trigger), by));
  const save = (event: FormEvent) => {
    event.preventDefault();
    if (!radius) return;
    changeEdited((targetId, ofGroup) => setEventRadius(targetId, trigger._id, radius, ofGroup));
  };

  const { lat, lng } = trimGeoLocation(trigger.latlng ?? { lat: 0, lng: 0 }, 6);
  return (
    <MapPopup title={fieldTranslateByPriority(trigger, 'eventName')} close={close}>
      <Text fz="sm" className="map-popup-about">
        {fieldTranslateByPriority(trigger, 'eventDescription')}
      </Text>
      <form onSubmit={save}>
        <Text component="label" htmlFor={id} fz="sm" fw={550}>
          {i18n.__('admin_rollout_edit_triggers_radius_caption')}
        </Text>
        <Group gap={4} wrap="nowrap">
          <ActionIcon variant="default" aria-label="-" onClick={() => step(-1)}>
            <Minus size={16} aria-hidden />
          </ActionIcon>
          <NumberField id={id} name="radius" flex={1} withParts value={typed} onChange={setTyped} />
          <ActionIcon variant="default" aria-label="+" onClick={() => step(1)}>
            <Plus size={16} aria-hidden />
          </ActionIcon>
          {radius && radius !== radiusOf(trigger) && (
            <ActionIcon type="submit" variant="filled" color="accent" aria-label={i18n.__('admin_save_button')}>
              <Save size={16} aria-hidden />
            </ActionIcon>
          )}
        </Group>
      </form>
      <Button
        id="editEventActionsButton"
        variant="light"
        size="xs"
        leftSection={<Pencil size={16} aria-hidden />}
        onClick={openActions}
      >
        {i18n.__('admin_rollout_edit_actions')}
      </Button>
      <Text fz="xs" c="dimmed">
        {lat}, {lng}
      </Text>
    </MapPopup>
  );
});
