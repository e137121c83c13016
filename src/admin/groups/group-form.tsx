/*
 * Makes one group or a batch of them in a Location, or changes an existing group, depending on the
 * props. What is typed lives in two forms: one for the values of a group, one for the size and
 * first number of a batch. A submit validates first; then save runs the checks that can still
 * refuse, stores a new icon, builds one request and sends it by the operation that fits. Typed
 * values are acknowledged only after that operation has succeeded, so that a failure leaves them
 * marked as unsaved.
 */
import { FormEnd } from '#admin/ui/form-end.tsx';
import './group-form.css';
import { Alert, Divider, SimpleGrid, Stack, Switch, TextInput } from '@mantine/core';
import { isNotEmpty } from '@mantine/form';
import { observer } from 'mobx-react-lite';
import type { FormEvent } from 'react';
import { BillingTagSelect } from '#admin/ui/billing-tag-select.tsx';
import { GPXPicker } from '#admin/ui/gpx-picker.tsx';
import { NumberField } from '#admin/ui/number-field.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { storeIconOnce } from '#admin/ui/store-icon-once.ts';
import { withBefore } from '#admin/ui/with-before.ts';
import { FALLBACK_THEME } from '#core/fallback-theme.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { type Theme, themeOrFallback } from '#model/office/themes.ts';
import { addGroup, addGroupsBatch, removeGroupIcon, updateGroup } from '#model/places/group-operations.ts';
import type { Group } from '#model/places/groups.ts';
import type { Location } from '#model/places/locations.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { ask, tell } from '#ui/kit/dialogs.tsx';
import { focusFirstError } from '#ui/kit/first-error.ts';
import { useWork } from '#ui/kit/work.ts';
import { goTo } from '#ui/navigation.ts';
import { showNotice } from '#ui/notices.ts';
import { isRoot } from '#ui/rights.ts';
import { download } from '#ui/save-file.ts';
import { GroupCodes, loginsAddress } from './group-codes.tsx';
import {
  batchProblem,
  dayProblem,
  exceedsCredits,
  type GroupValues,
  groupRequestOf,
  groupValuesOf,
  isLarge,
  needsEmail,
  newGroupValues,
  offersInstantStart,
  requestBefore,
} from './group-values.ts';
import { ContactFields, GameTexts, GroupIcon, GroupLanguages, PlayRules, TeamLimit } from './play-fields.tsx';

/** The theme in which the group plays: a stored group has a game of its own. */
const playedTheme = ({ genericProperties }: Pick<Location, 'genericProperties'>): Partial<Theme> =>
  themeOrFallback(genericProperties.gameTypeTheme) ?? FALLBACK_THEME;

/** Whether phones can follow a main one: only in the newer player interface. Shows the way to the theme otherwise. */
async function canFollow({ _id, uiVersion }: Partial<Theme>): Promise<boolean> {
  // A theme without a uiVersion counts as an older one and leads to the question too.
  if (uiVersion === 'new') return true;
  const opens = await ask({
    kind: 'error',
    title: i18n.__('admin_rollout_group_make_teams_main_warning'),
    text: i18n.__('admin_rollout_group_make_teams_main_error'),
    confirm: i18n.__('admin_rollout_group_make_teams_main_open_theme'),
    cancel: i18n.__('admin_cancel_button'),
  });
  // The answer only decides whether the theme is opened. The result is false either way, so the
  // save that asked stops here.
  if (opens) goTo('theme.edit', { _id: _id ?? '' });
  return false;
}

interface AdminGameCreateEditGroupProps {
  location: Location;
  /** The group that is changed; without it one is made, or a batch. */
  group: Group | undefined;
  /**
   * Looked at before the group when saving: with both set, a batch would be made instead of the
   * group being changed. Pass it only without a group.
   */
  isBatch: boolean;
  /** A single group was saved. */
  onSaved(): void;
}

/** Makes groups of a Location, and changes one. */
export const AdminGameCreateEditGroup = observer((props: AdminGameCreateEditGroupProps) => {
  const { location, group, isBatch, onSaved } = props;
  const { isBusy, run } = useWork();
  // Kept apart from the values of the group, since these two numbers say how many groups to make
  // and aren't part of any. The hook also runs when there is no batch, because hooks can't depend
  // on a condition; save reads its values only for a batch.
  const batch = useOfficeForm<{ count: string | number; startAt: string | number }>({
    about: `number of new groups ${location._id}`,
    stored: { count: '', startAt: 1 },
    isBusy,
    validate: { count: isNotEmpty(i18n.__('admin_rollout_group_count_error')) },
  });
  const language = clientState.get(editingLang) ?? '';
  // Both the starting point of the form and the reference for the check of the day below.
  const stored = group ? groupValuesOf(group, location) : newGroupValues(location);
  // The booking platform also counts players.
  const needsTeams = !group?.groupPlayerCount;
  // The texts of a stored group are read-only in this form, so an error about them could not be
  // repaired here. A new group needs them only in the language that is being edited; the others
  // may stay empty.
  const inLanguage = (message: string) => (texts: GroupValues['groupGameName']) =>
    group ? null : isNotEmpty(message)(texts[language]);
  // The rows of the group list compare this 'about' with a group's _id to mark unsaved changes, so
  // a stored group must go by its bare id. For new ones the words 'group' and 'groups' keep the
  // draft of a single group apart from that of a batch.
  const form = useOfficeForm<GroupValues>({
    about: group?._id ?? `new ${isBatch ? 'groups' : 'group'} ${location._id}`,
    stored,
    isBusy,
    validate: {
      groupName: isNotEmpty(i18n.__('admin_rollout_group_name_error')),
      // The stored day goes along so that a group can still be saved on a day that has passed. On
      // 2 May 2027 a group stored for 1 May keeps that day without an error, while the same day is
      // refused if none was stored.
      groupGameDate: day => dayProblem(day, stored.groupGameDate),
      // An empty field and 0 both fail, unless the group already has a player count. The result
      // false means that there is no error.
      groupTeamCount: count => !count && needsTeams && i18n.__('admin_rollout_group_team_count_error'),
      groupGameName: inLanguage(i18n.__('admin_rollout_location_name_empty_error')),
      groupGameDescription: inLanguage(i18n.__('admin_rollout_location_description_error')),
    },
  });
  const { values } = form;
  // A stored group plays its own copy of the Location, so its theme and inherited route come from
  // that copy. The languages on offer and the need for an e-mail address still come from the
  // Location itself.
  const game = group?.game ?? location;
  const theme = playedTheme(game);

  // The order matters: whatever can refuse the save comes before the icon is stored and the
  // request is sent, so a refusal leaves nothing behind on the server.
  const save = (typed: GroupValues) =>
    run(async () => {
      const { icon } = form.files;
      // The batch fields belong to another form, so the validation that led here has not covered
      // them.
      const missing = isBatch ? batch.validate() : undefined;
      if (missing?.hasErrors) return focusFirstError(batch)(missing.errors);
      if (typed.teamMaking === 'main' && !(await canFollow(theme))) return;
      // The same object is acknowledged after the request, so that it matches the numbers that
      // were sent.
      const typedBatch = batch.values;
      const { count: typedCount, startAt: first } = typedBatch;
      // An emptied start counts as 1. Number('') would give 0, which batchProblem accepts as a
      // start, so the groups would silently begin at 0. A typed '12' with an empty start becomes
      // 12 and 1.
      const [count, startAt] = [Number(typedCount), Number(first === '' ? 1 : first)];
      const problem = isBatch && batchProblem(typed, count, startAt);
      if (problem) return tell({ kind: 'error', title: problem });

      // Only a File is stored. Without a new picture, and also for 'REMOVE', the request keeps the
      // present icon id; the removal is a separate call after the update.
      const groupIconId = icon instanceof File ? await storeIconOnce(icon, '000_groupIcons') : group?.groupIconId;
      const request = groupRequestOf(typed, { gameId: location._id, groupIconId, group });
      if (isBatch) {
        // The result of the batch goes straight into the address of the logins, so the download
        // can't start before the groups exist. Ids 'a' and 'b' give /admin/csv/a,b.
        download(loginsAddress(await addGroupsBatch(request, count, startAt)));
        // A batch ends here: both forms are acknowledged, but there is no notice and onSaved isn't
        // called.
        batch.acknowledge(typedBatch);
        return form.acknowledge(typed);
      }
      if (group) {
        // An update carries a second request, built from the values before the edit, next to the
        // new one. A new group has no earlier state and goes without.
        await updateGroup(withBefore(request, requestBefore(form.valuesBefore(), group, location._id)));
        // Comes after the update, whose request still held the old icon id. A group that had no
        // icon has nothing to remove.
        if (icon === 'REMOVE' && groupIconId) await removeGroupIcon(group._id);
      }
      // The argument is awaited first, so a failing addGroup throws before anything is
      // acknowledged. A changed group passes undefined here, a new one what addGroup returned.
      form.acknowledge(typed, group ? undefined : await addGroup(request));
      const message = i18n.__(group ? 'admin_change_saved' : 'admin_rollout_groups_created');
      showNotice({ kind: 'success', message, options: {} });
      onSaved();
    });

  // The route that 'REMOVE' in the picker goes back to. Routes are compared by url, so a group
  // whose route has the same url counts as having none of its own.
  const inherited = game.gameGPX ?? null;
  const user = pageClient().user;
  // Presents the two forms as one to the end of the form: unsaved if either is, and discarded
  // together.
  const both = {
    isUnsaved: form.isUnsaved || batch.isUnsaved,
    discard() {
      form.discard();
      batch.discard();
    },
  };
  // The batch is validated here as well, since save isn't reached while the main form has errors.
  // This way the errors of both forms appear at the same submit.
  const submit = (event: FormEvent<HTMLFormElement>) => {
    if (isBatch) batch.validate();
    form.onSubmit(save, focusFirstError(form))(event);
  };
  const create = isBatch ? 'admin_rollout_group_create_many' : 'admin_rollout_group_create_one';
  return (
    <form noValidate onSubmit={submit}>
      <Stack>
        {group && <GroupCodes group={group} />}
        <SimpleGrid cols={{ base: 1, xs: 2 }}>
          {!group && (
            <TextInput
              label={i18n.__(isBatch ? 'admin_rollout_group_name_prefix' : 'admin_rollout_group_name_caption')}
              placeholder={i18n.__('admin_rollout_group_name_placeholder')}
              maxLength={50}
              required
              data-autofocus
              {...form.getInputProps('groupName')}
              // The name becomes a user name, and none may look like an e-mail address.
              onChange={({ currentTarget }) => form.setFieldValue('groupName', currentTarget.value.replaceAll('@', ''))}
            />
          )}
          {isBatch && (
            <>
              <NumberField label={i18n.__('admin_rollout_group_count')} required {...batch.getInputProps('count')} />
              <NumberField label={i18n.__('admin_rollout_group_start_at')} {...batch.getInputProps('startAt')} />
            </>
          )}
          <TextInput
            type="date"
            label={i18n.__('admin_rollout_group_date_caption')}
            required
            {...form.getInputProps('groupGameDate')}
          />
          <PlayRules
            form={form}
            // A game without a theme of its own has none to change.
            canBeLed={theme.uiVersion === 'new' || theme._id === game.genericProperties.gameTypeTheme}
            needsTeams={needsTeams}
          />
          <ContactFields form={form} needsEmail={needsEmail(location.genericProperties)} />
        </SimpleGrid>
        <TeamLimit form={form} />
        {isLarge(values) && <Alert color="yellow">{i18n.__('admin_rollout_group_size_warning')}</Alert>}
        {exceedsCredits(values, user) && (
          <Alert color="yellow">
            {i18n.__('admin_rollout_group_credits_warning', { credits: Math.max(0, user?.credits ?? 0) })}
          </Alert>
        )}

        <Divider />
        <GroupLanguages form={form} offered={location.gameLanguages} />
        <GameTexts form={form} isReadOnly={!!group} />

        <Divider />
        <SimpleGrid cols={{ base: 1, xs: 2 }}>
          <GroupIcon storedId={group?.groupIconId} {...form.getFileProps('icon')} largest={500} />
          <GPXPicker
            inputId="groupGPX"
            label={i18n.__('admin_rollout_group_gpx_caption')}
            gameId={location._id}
            group
            // Without a route of its own a group has that of the Location.
            required={!!inherited && values.groupGPX?.url === inherited.url}
            existingGPX={values.groupGPX}
            onChange={route => form.setFieldValue('groupGPX', route === 'REMOVE' ? inherited : route)}
          />
          <BillingTagSelect of={location} name="gameBillingTag" {...form.getInputProps('groupBillingTag')} />
        </SimpleGrid>
        {offersInstantStart(values) && (
          <Switch
            label={i18n.__('admin_rollout_group_isinstant')}
            description={i18n.__('admin_rollout_group_isinstant_caption')}
            {...form.getInputProps('groupIsInstant', { type: 'checkbox' })}
          />
        )}
        <Switch
          label={i18n.__('admin_rollout_group_istest')}
          description={i18n.__('admin_rollout_group_istest_caption')}
          // A group stays what it was made for.
          disabled={!!group}
          {...form.getInputProps('groupIsTest', { type: 'checkbox' })}
        />
        {isRoot() && (
          <Switch
            label={i18n.__('admin_rollout_group_isreview')}
            description={`${i18n.__('admin_rollout_group_isreview_caption')} ${i18n.__('admin_rollout_group_isreview_help')}`}
            {...form.getInputProps('groupIsReview', { type: 'checkbox' })}
          />
        )}
        <FormEnd form={both} isBusy={isBusy} submit={i18n.__(group ? 'admin_save_button' : create)} />
      </Stack>
    </form>
  );
});
