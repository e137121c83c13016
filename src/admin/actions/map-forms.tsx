import { observer } from 'mobx-react-lite';
import { type ReactNode, useId } from 'react';
import { GPXPicker } from '#admin/ui/gpx-picker.tsx';
import { SizePicker } from '#admin/ui/size-picker.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { ActionKind } from '#model/content/actions.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { IconField } from '../gametype/icon-field.tsx';
import { useActionEditor, useField } from './action-editor.ts';
import { Choice, TextsField, yesOrNo } from './fields.tsx';
import { MediaSection } from './media/media-section.tsx';
import { State } from './trigger-forms.tsx';

const Overlay = observer(() => {
  const { form } = useActionEditor();
  const { visible, closeable } = form.values;
  return (
    <>
      <State name="visible" label="admin_changemapoverlay_caption" />
      {visible && (
        <>
          <MediaSection />
          <Choice name="closeable" label="admin_changemapoverlay_close" required otherwise={false} options={yesOrNo} />
          {closeable && (
            <TextsField
              name="closeButtonText"
              label="admin_changemapoverlay_close_button"
              placeholder={i18n.__('close', {}, clientState.get(editingLang))}
              required="admin_changemapoverlay_close_button_error"
            />
          )}
        </>
      )}
    </>
  );
});

const Route = observer(() => {
  const { action, trigger, form, isReadOnly } = useActionEditor();
  const { gpx } = form.values;
  const { error, onChange } = useField('gpx', !gpx && i18n.__('admin_changemapgpx_error'));
  return (
    <GPXPicker
      inputId={useId()}
      label={i18n.__('admin_changemapgpx_route')}
      gameId={action?._id ?? trigger?.gameTypeId}
      required
      readOnly={isReadOnly}
      existingGPX={gpx}
      error={error}
      onChange={route => onChange(route === 'REMOVE' ? undefined : route)}
    />
  );
});

const MapGPX = observer(() => {
  const { form } = useActionEditor();
  return (
    <>
      <State name="visible" label="admin_changemapgpx_caption" />
      {form.values.visible && <Route />}
    </>
  );
});

/** The icon of the team on all maps. A new picture is sent with the save. */
const TeamIcon = observer(() => {
  const { form, isReadOnly } = useActionEditor();
  const { changeTeamIconId: storedId, changeTeamIconSize: size } = form.values;
  const { error } = useField(
    'changeTeamIconId',
    !storedId && !form.files.changeTeamIconId && i18n.__('admin_changeteamicon_error'),
  );
  return (
    <>
      <IconField
        inputId={useId()}
        required
        readOnly={isReadOnly}
        size={size}
        error={error}
        storedId={storedId}
        {...form.getFileProps('changeTeamIconId')}
      />
      {storedId && (
        <SizePicker
          active={size}
          readOnly={isReadOnly}
          onChange={chosen => form.setFieldValue('changeTeamIconSize', chosen)}
        />
      )}
    </>
  );
});

export const mapForms = {
  changemapoverlay: <Overlay />,
  changemapgpx: <MapGPX />,
  changeothersvisible: <State name="visible" label="admin_changeothersvisible_caption" />,
  changeteamvisible: <State name="visible" label="admin_changeteamvisible_caption" />,
  changeshowhighscores: <State name="visible" label="admin_changeshowhighscores_caption" />,
  changeteamicon: <TeamIcon />,
} satisfies Partial<Record<ActionKind, ReactNode>>;
