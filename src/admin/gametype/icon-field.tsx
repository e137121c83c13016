import { observer } from 'mobx-react-lite';
import type { ComponentProps } from 'react';
import type { FileChoice } from '#admin/ui/drafts.ts';
import { IconPicker } from '#admin/ui/icon-picker.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { Icons } from '#model/office/icons.ts';

/** The stored icon, unless its author has taken it away. */
export const keptIcon = (storedId: string | undefined, choice: FileChoice): string | undefined =>
  choice === 'REMOVE' ? undefined : storedId;

interface IconFieldProps extends Omit<ComponentProps<typeof IconPicker>, 'label' | 'existingIcon'> {
  storedId: string | undefined;
  /** The address of the picture that stands there until another is chosen. */
  standard?: string;
}

/** The icon of a trigger, a property or a team. */
export const IconField = observer(({ storedId, standard, ...picker }: IconFieldProps) => {
  const id = keptIcon(storedId, picker.chosen);
  const existingIcon = id ? { id, url: Icons.live.findOne(id)?.url ?? '' } : standard ? { url: standard } : undefined;
  return <IconPicker {...picker} label={i18n.__('admin_icon')} existingIcon={existingIcon} />;
});
