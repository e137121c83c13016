import { observer } from 'mobx-react-lite';
import type { ComponentProps } from 'react';
import { IconPicker } from '#admin/ui/icon-picker.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { Icons } from '#model/office/icons.ts';
import type { IconChoice } from './save-game-type.ts';

/** The stored icon for as long as nobody takes it away. */
export const keptIcon = (storedId: string | undefined, choice: IconChoice): string | undefined =>
  choice === 'REMOVE' ? undefined : storedId;

/** What clearing the field means: first the new picture goes, then the stored one. */
export const choiceAfter = (before: IconChoice, chosen: File | 'REMOVE'): IconChoice =>
  chosen === 'REMOVE' && before instanceof File ? undefined : chosen;

interface IconFieldProps
  extends Pick<ComponentProps<typeof IconPicker>, 'inputId' | 'required' | 'readOnly' | 'size' | 'error'> {
  storedId: string | undefined;
  choice: IconChoice;
  choose(choice: IconChoice): void;
}

/** The icon of a trigger or a property. Call it within an `observer`. */
export const IconField = observer(({ storedId, choice, choose, ...picker }: IconFieldProps) => {
  const id = keptIcon(storedId, choice);
  return (
    <IconPicker
      // Once a new icon is stored, its file is chosen no longer.
      key={storedId}
      {...picker}
      label={i18n.__('admin_icon')}
      existingIcon={id ? { id, url: Icons.live.findOne(id)?.url ?? '' } : undefined}
      onChange={chosen => choose(choiceAfter(choice, chosen))}
    />
  );
});
