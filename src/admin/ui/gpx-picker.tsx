import { Anchor, Button, FileInput, Group, Loader, Stack } from '@mantine/core';
import Info from 'lucide-react/icons/info';
import Route from 'lucide-react/icons/route';
import Trash from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { GPXRoute } from '#model/content/media.ts';
import { FileUploads } from '#ui/file-uploads.ts';
import { tell } from '#ui/kit/dialogs.tsx';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { useWork } from '#ui/kit/work.ts';
import { gpxLines } from '#ui/map/gpx-lines.ts';

/** Leads to the file of a route. */
const GPXPreview = observer(({ url, title }: GPXRoute) => (
  <Anchor href={url} target="_blank" fz="sm" style={{ overflowWrap: 'anywhere' }}>
    {title}
  </Anchor>
));

interface GPXPickerProps {
  /** The id of the file input. */
  inputId: string;
  label: string;
  /** The Location whose route it is, or that of the group. */
  gameId: string | undefined;
  group?: boolean;
  /** The route can be replaced, never removed. */
  required: boolean;
  readOnly?: boolean;
  /** The route that the form holds. */
  existingGPX?: GPXRoute | null;
  /** The form's error about the route. */
  error?: ReactNode;
  /** Explains the use of the route. */
  infoText?: string;
  /** Gets the route once its file is stored, or the wish to have none. */
  onChange(route: GPXRoute | 'REMOVE'): void;
}

/** A route for the map, from a file that is sent as soon as it is chosen. */
export const GPXPicker = observer((props: GPXPickerProps) => {
  const { inputId, label, gameId, group = false, required, readOnly, existingGPX, infoText, onChange } = props;
  const { run } = useWork();
  const [sending, setSending] = useState<File | null>(null);
  const [hasNoRoute, setHasNoRoute] = useState(false);

  const choose = async (file: File | null) => {
    setHasNoRoute(false);
    if (!file) return onChange('REMOVE');
    setSending(file);
    await run(async () => {
      const isRoute = gpxLines(await file.text()).some(line => line.length > 1);
      if (isRoute) onChange({ title: file.name, url: await FileUploads.uploadGPX(file, { gameId, group }) });
      setHasNoRoute(!isRoute);
    });
    // The file input takes the same file again once it is empty.
    setSending(null);
  };
  const explain = () => void tell({ title: i18n.__('admin_rollout_group_gpx_caption'), text: infoText });

  return (
    <Stack gap={4}>
      <Group align="end" gap="xs" wrap="nowrap">
        <FileInput
          flex={1}
          miw={0}
          label={label}
          placeholder={i18n.__('admin_gpx_select_help')}
          accept=".GPX"
          name="gpx-file"
          fileInputProps={{ id: inputId }}
          leftSection={<Route size={16} aria-hidden />}
          withAsterisk={required && !existingGPX}
          rightSection={sending && <Loader size="xs" />}
          disabled={readOnly || !!sending}
          error={hasNoRoute ? i18n.__('admin_gpx_without_route') : props.error}
          value={sending}
          onChange={choose}
        />
        {infoText && (
          <Button variant="subtle" color="gray" px="xs" leftSection={<Info size={16} aria-hidden />} onClick={explain}>
            {fixed.info}
          </Button>
        )}
        {!required && existingGPX?.url && !readOnly && (
          <SignButton
            label={`${i18n.__('admin_delete_button')}: ${label}`}
            sign={Trash}
            color="red"
            onClick={() => onChange('REMOVE')}
          />
        )}
      </Group>
      {existingGPX && <GPXPreview {...existingGPX} />}
    </Stack>
  );
});
