import './icon-picker.css';
import { FileInput, Group } from '@mantine/core';
import Trash from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useState } from 'react';
import type { FileChoice } from '#admin/ui/drafts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { scaledPicture } from '#ui/scaled-picture.ts';

/** An icon at its size on the map, as far as there is room. */
const IconPreview = observer(({ url, size }: { url: string; size?: number | null }) => (
  <img className="icon-preview" src={url} width={size || undefined} alt="" />
));

/** The address of a chosen file, for as long as it shows. */
function useAddress(file: File | null): string | undefined {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    if (!file) return;
    const made = URL.createObjectURL(file);
    setAddress(made);
    return () => {
      setAddress(undefined);
      URL.revokeObjectURL(made);
    };
  }, [file]);
  return address;
}

interface IconPickerProps {
  /** The id of the file input. */
  inputId: string;
  label: string;
  /** The icon can be replaced, never removed. */
  required: boolean;
  readOnly?: boolean;
  /** The stored icon; without an id a picture that stands for none. */
  existingIcon?: { id?: string; url: string };
  /** Pixels on the players' map. */
  size?: number | null;
  maxSizeW?: number;
  maxSizeH?: number;
  /** The form's error about the icon. */
  error?: ReactNode;
  chosen: FileChoice;
  /** Gets the chosen picture, scaled down, to be sent when the form is saved; or the wish to have none. */
  onChange(choice: FileChoice): void;
}

/** The choice after the field was cleared: first the new picture goes, then the stored one. */
export const choiceAfter = (before: FileChoice, chosen: File | 'REMOVE'): FileChoice =>
  chosen === 'REMOVE' && before instanceof File ? undefined : chosen;

export const IconPicker = observer((props: IconPickerProps) => {
  const { inputId, label, required, readOnly, existingIcon, size, maxSizeW = 150, maxSizeH = 150 } = props;
  const chosen = props.chosen instanceof File ? props.chosen : null;
  const [isUnreadable, setUnreadable] = useState(false);
  const url = useAddress(chosen) ?? existingIcon?.url;

  const choose = async (file: File | null) => {
    const icon = file && (await scaledPicture(file, maxSizeW, maxSizeH).catch(() => undefined));
    setUnreadable(icon === undefined);
    if (icon !== undefined) props.onChange(choiceAfter(props.chosen, icon ?? 'REMOVE'));
  };

  return (
    <Group align="end" gap="xs" wrap="nowrap">
      <FileInput
        flex={1}
        miw={0}
        label={label}
        placeholder={i18n.__('admin_image_select_help')}
        accept=".png, .jpg, image/jpeg"
        name="icon"
        fileInputProps={{ id: inputId }}
        withAsterisk={required && !existingIcon}
        disabled={readOnly}
        clearable
        clearButtonProps={{ 'aria-label': i18n.__('admin_cancel_button') }}
        leftSection={url && <IconPreview url={url} size={size} />}
        leftSectionWidth={42}
        error={isUnreadable ? i18n.__('admin_image_unreadable') : props.error}
        value={chosen}
        onChange={choose}
      />
      {!required && existingIcon?.id && !readOnly && (
        <SignButton
          label={`${i18n.__('admin_delete_button')}: ${label}`}
          sign={Trash}
          color="red"
          onClick={() => choose(null)}
        />
      )}
    </Group>
  );
});
