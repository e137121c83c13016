import { Button, FileButton, Group, Input, Text } from '@mantine/core';
import CircleX from 'lucide-react/icons/circle-x';
import FolderOpen from 'lucide-react/icons/folder-open';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useRef, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { scaledPicture } from '#ui/scaled-picture.ts';
import type { FileChoice } from './drafts.ts';

interface FileRules {
  /** The filter of the file chooser: ".png, .jpg". */
  fileTypeExtensions: string;
  fileTypeMimeTypes: readonly string[];
  /** MiB below which a file must stay. */
  maxFileSize: number;
}

/** Why a file can't be taken; nothing when it can. */
export function fileRefusal(file: Pick<File, 'size' | 'type'>, rules: FileRules): string | undefined {
  const { fileTypeExtensions, fileTypeMimeTypes, maxFileSize } = rules;
  if (file.size >= maxFileSize * 1024 * 1024) {
    return i18n.__('admin_fileupload_too_large', { filesize: `${maxFileSize}MB` });
  }
  if (!fileTypeMimeTypes.includes(file.type)) {
    return i18n.__('admin_fileupload_wrong_filetype', { filetype: fileTypeExtensions });
  }
  return undefined;
}

interface SimpleFilePickerProps extends FileRules {
  label: string;
  buttonText: string;
  /** Hands the file over as it was chosen, not scaled down. */
  noResize?: boolean;
  required?: boolean;
  hideLabel?: boolean;
  /** The form's error about the file. */
  error?: ReactNode;
  /** The file that goes out with the next save. */
  chosen: FileChoice;
  /** Gets the accepted file, to be sent when the form is saved; nothing when there is none any more. */
  selectedHandler(file: File | undefined): void;
}

/** A button for one file. */
export const SimpleFilePicker = observer((props: SimpleFilePickerProps) => {
  const { label, buttonText, noResize, required = true, hideLabel, selectedHandler } = props;
  const resetInput = useRef<() => void>(null);
  const fileName = props.chosen instanceof File ? props.chosen.name : undefined;
  const [refusal, setRefusal] = useState<string>();

  const hold = (file: File | undefined, why?: string) => {
    setRefusal(why);
    if (!file) resetInput.current?.();
    selectedHandler(file);
  };
  const choose = async (file: File | null) => {
    const why = file && fileRefusal(file, props);
    if (!file || why) return hold(undefined, why ?? undefined);
    try {
      hold(noResize ? file : await scaledPicture(file, 1500, 1500));
    } catch {
      hold(undefined, i18n.__('admin_image_unreadable'));
    }
  };

  return (
    <Input.Wrapper label={!hideLabel && label} labelElement="div" required={required} error={refusal ?? props.error}>
      <Group gap="xs" mb={4}>
        <FileButton
          // By their endings alone, pictures named ".jpeg" couldn't be chosen.
          accept={[props.fileTypeExtensions, ...props.fileTypeMimeTypes].join(', ')}
          name="arTracker"
          inputProps={{ id: 'arTracker' }}
          resetRef={resetInput}
          onChange={choose}
        >
          {({ onClick }) => (
            <Button variant="default" size="xs" leftSection={<FolderOpen size={16} aria-hidden />} onClick={onClick}>
              {buttonText}
            </Button>
          )}
        </FileButton>
        {fileName && (
          <Group gap={2} wrap="nowrap" miw={0}>
            <Text fz="sm" truncate>
              {fixed.file} {fileName}
            </Text>
            <SignButton
              label={i18n.__('admin_cancel_button')}
              sign={CircleX}
              color="red"
              onClick={() => hold(undefined)}
            />
          </Group>
        )}
      </Group>
    </Input.Wrapper>
  );
});
