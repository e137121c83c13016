/*
 * Makes a new property or edits a stored one, depending on whether `property` is given. `valuesOf`
 * turns the record into form values, `errorsOf` checks them and `recordOf` turns them back into a
 * record. A valid submit goes to `save`, which has `store` write the record and only then reports
 * success and closes the dialog. Removing takes a path of its own, through a question. The type
 * can be chosen only while the property is new.
 */
import { NativeSelect, Select, SimpleGrid, Stack, Switch, TextInput } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { EditingLanguage } from '#admin/ui/editing-language.tsx';
import { DeleteButton, FormEnd } from '#admin/ui/form-end.tsx';
import { isSure } from '#admin/ui/is-sure.ts';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { TranslatedInput } from '#admin/ui/translated-input.tsx';
import { withBefore } from '#admin/ui/with-before.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { asTyped } from '#core/typed-text.ts';
import type { GameType } from '#model/content/game-types.ts';
import type { Property } from '#model/content/properties.ts';
import {
  addGameTypeProperty,
  removeGameTypeProperty,
  updateGameTypeProperty,
} from '#model/content/property-operations.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { focusFirstError } from '#ui/kit/first-error.ts';
import { useWork } from '#ui/kit/work.ts';
import { showNotice } from '#ui/notices.ts';
import { userHasWritePermission } from '#ui/rights.ts';
import { newElement, selectedLangs } from '../editor-state.ts';
import { languagesLacking } from '../editor-texts.ts';
import { IconField } from '../icon-field.tsx';
import { iconId } from '../save-game-type.ts';
import { errorsOf, type PropertyValues, recordOf, showHighscoreCondition, valuesOf } from './property-values.ts';

/**
 * The two optional members belong to two uses: the property list passes `property` and no `close`,
 * while a dialog for a new property passes `close`.
 */
interface AdminAddPropertyProps {
  gameType: GameType;
  /** The stored property; without one the form makes a new one. */
  property?: Property;
  /** Ends the dialog in which a new property is made. */
  close?(): void;
}

/** The editor of one property. */
export const AdminAddProperty = observer(({ gameType, property, close }: AdminAddPropertyProps) => {
  const { isBusy, run } = useWork();
  // May be unset in the client state. The empty string gives `errorsOf` a string in that case too.
  const language = clientState.get(editingLang) ?? '';
  const languages = clientState.get(selectedLangs);
  // Without a property this yields the starting values of a new one, so the form needs no separate
  // defaults.
  const stored = valuesOf(property);
  // The forms on the page have the same fields: this tells them apart.
  const id = property?._id ?? 'new-property';
  // `name` tells apart the forms on the page. `about` says what is being edited: the stored id, or
  // for a property that has none yet a key made from the id of its game type.
  const form = useOfficeForm({
    name: id,
    about: property?._id ?? newElement('property', gameType._id),
    stored,
    isBusy,
    // Runs with the language of the current rendering, so the check follows when the author
    // switches the language being edited.
    validate: values => errorsOf(values, language),
  });
  const { propertyName, propertyType, propertyDisplayUser } = form.values;
  // The right to write is asked only for a stored property. A new one can always be filled in
  // here, so whoever opens the dialog decides who may make one.
  const isReadOnly = !!property && !userHasWritePermission(gameType);
  const storedIconId = property?.genericProperties.propertyIconId;

  const store = async (values: PropertyValues) => {
    // The icon is settled first, since the record needs its id. If that fails, nothing of the
    // property has been written yet.
    const record = recordOf(values, languages, await iconId(gameType._id, form.files.icon, storedIconId));
    // Built by the same function and with the same languages as the new record, so the two have
    // the same shape and differ only where a value was changed. After a mere renaming, for
    // example, they differ in `propertyName`. The icon id is the stored one, not the one just
    // settled, or a change of icon would not show as a change.
    const before = recordOf(form.valuesBefore(), languages, storedIconId);
    if (property) await updateGameTypeProperty(property._id, withBefore(record, before));
    // Arguments are evaluated before the call, so a new property is added first and its result
    // handed to `acknowledge`. If adding or updating throws, the form is never told that its
    // values were stored. For a stored property the second argument is undefined, because its id
    // is known already.
    form.acknowledge(values, property ? undefined : await addGameTypeProperty({ ...record, gameTypeId: gameType._id }));
  };
  const save = async (values: PropertyValues) => {
    // A falsy result of `run` ends the save here: no success is shown, and the dialog stays open
    // with what was typed.
    if (!(await run(() => store(values)))) return;
    // `property` is the one this rendering was given, so after a first save it is still undefined
    // here and the message for a new property is chosen.
    const message = property ? i18n.__('admin_change_saved') : asTyped(fixed.propertyMade);
    showNotice({ kind: 'success', message, options: {} });
    // Comes last, once the save has succeeded. In the property list there is no dialog, so nothing
    // is called.
    close?.();
  };
  // Takes the property as an argument because the outer one may be undefined. The delete button is
  // rendered for a stored property only.
  const remove = async ({ _id }: Property) => {
    // By priority, so that the question can name the property even where the language being edited
    // has no name for it.
    const name = fieldTranslateByPriority(property, 'propertyName');
    const warning = i18n.__('admin_gametype_properties_remove_warning', { name });
    // Only a confirmed question starts the work. No notice follows.
    if (await isSure(warning)) await run(() => removeGameTypeProperty(_id));
  };

  // Shared by the yes/no select and the text input, since the starting value is held as text for
  // each type: `-3`, `false` or a word. Choosing another type empties it, because a value of the
  // old type need not fit the new one. After a change to `boolean` the select shows its first
  // answer, no, though the field is still empty; `recordOf` then sends `false`, so what was shown
  // is what is stored.
  const startingValue = {
    label: i18n.__('admin_gametype_properties_default_value'),
    disabled: isReadOnly,
    ...form.getInputProps('propertyDefault'),
  };
  // `noValidate` switches off the browser's own checks, which leaves `errorsOf` to decide what is
  // wrong. With errors `save` is not called; the second handler runs instead and moves to the
  // first faulty field.
  return (
    <form noValidate onSubmit={form.onSubmit(save, focusFirstError(form))}>
      <Stack gap="sm">
        <EditingLanguage languages={languages} empty={languagesLacking(languages, propertyName)} />
        <TranslatedInput
          {...form.getInputProps('propertyName')}
          label={i18n.__('admin_gametype_properties_name')}
          description={i18n.__('admin_gametype_properties_name_help')}
          required
          disabled={isReadOnly}
        />
        <TranslatedInput
          {...form.getInputProps('propertyDescription')}
          label={i18n.__('admin_description')}
          long
          disabled={isReadOnly}
        />
        <SimpleGrid cols={2}>
          <Select
            {...form.getInputProps('propertyType')}
            label={i18n.__('admin_gametype_properties_type')}
            // Actions may already compare and change its values, by their type.
            disabled={!!property}
            allowDeselect={false}
            data={(['number', 'boolean', 'string'] as const).map(value => ({
              value,
              label: i18n.__(`admin_gametype_properties_type_${value}`),
            }))}
            onChange={type => type && form.setValues({ propertyType: type, propertyDefault: '' })}
          />
          {propertyType === 'boolean' ? (
            <NativeSelect
              {...startingValue}
              data={[
                { value: 'false', label: i18n.__('admin_no') },
                { value: 'true', label: i18n.__('admin_yes') },
              ]}
            />
          ) : (
            <TextInput
              {...startingValue}
              placeholder={i18n.__('admin_gametype_properties_default_value')}
              required={propertyType === 'number'}
              inputMode={propertyType === 'number' ? 'numeric' : undefined}
              maxLength={propertyType === 'number' ? 25 : undefined}
            />
          )}
        </SimpleGrid>
        <Select
          {...form.getInputProps('propertyAppliesTo')}
          label={i18n.__('admin_gametype_properties_propertyfor')}
          disabled={isReadOnly}
          allowDeselect={false}
          data={(['player', 'game'] as const).map(value => ({
            value,
            label: i18n.__(`admin_gametype_properties_propertyfor_${value}`),
          }))}
        />
        <IconField
          inputId={`${id}-propertyIcon`}
          required={false}
          readOnly={isReadOnly}
          storedId={storedIconId}
          {...form.getFileProps('icon')}
        />
        <Switch
          {...form.getInputProps('propertyDisplayUser', { type: 'checkbox' })}
          label={i18n.__('admin_gametype_properties_display')}
          description={i18n.__('admin_gametype_properties_display_help')}
          disabled={isReadOnly}
        />
        {propertyDisplayUser && (
          <Switch
            {...form.getInputProps('propertyAlert', { type: 'checkbox' })}
            label={i18n.__('admin_gametype_properties_alert')}
            description={i18n.__('admin_gametype_properties_alert_help')}
            disabled={isReadOnly}
          />
        )}
        {showHighscoreCondition(form.values) && (
          <Switch
            {...form.getInputProps('propertyShowHighscore', { type: 'checkbox' })}
            label={i18n.__('admin_gametype_properties_highscore')}
            description={i18n.__('admin_gametype_properties_highscore_help')}
            disabled={isReadOnly}
          />
        )}
        {!isReadOnly && (
          <FormEnd form={form} isBusy={isBusy}>
            {property && <DeleteButton onClick={() => void remove(property)} />}
          </FormEnd>
        )}
      </Stack>
    </form>
  );
});
