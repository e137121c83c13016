import { Alert, Button, Checkbox, Loader, Modal, Radio, Stack, Text, TextInput } from '@mantine/core';
import { useForm } from '@mantine/form';
import CircleAlert from 'lucide-react/icons/circle-alert';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { oneCall } from '#allowances.ts';
import { inColours } from '#core/colour-classes.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { whyFailed } from '#core/i18n/refusals.ts';
import { plannedTeams } from '#model/places/groups.ts';
import { createBatchTeams } from '#model/play/team-operations.ts';
import { Failure } from '#platform/shared/failures.ts';
import { tell } from '#ui/kit/dialogs.tsx';
import { focusFirstError } from '#ui/kit/first-error.ts';
import { useConsole } from '../console.ts';
import { ItemCard } from '../ui/item-card.tsx';
import { type Batch, missingIn } from './batch.ts';

const captions = {
  prefix: 'gameleader_settings_batch_team_prefix',
  amount: 'gameleader_settings_batch_team_amount',
  teamSize: 'gameleader_settings_batch_team_size',
  pinCode: 'gameleader_settings_batch_team_pincode',
} as const satisfies Partial<Record<keyof Batch, TextKey>>;

function whyRefused(error: unknown): string {
  const { code, details } = error instanceof Failure ? error : {};
  // Whose account may make no teams here doesn't get further by trying again.
  if (code === 403 && details) return whyFailed(error);
  const tryAgain = i18n.__('gameleader_settings_batch_team_error_text');
  if (code === 303) return `${tryAgain} ${i18n.__('gameleader_settings_batch_team_error_taken')}`;
  if (code === 304) return `${tryAgain} ${i18n.__('gameleader_settings_batch_team_error_full')}`;
  return tryAgain;
}

async function tellOutcome(created: Promise<unknown>): Promise<void> {
  try {
    await created;
    await tell({
      kind: 'success',
      title: i18n.__('gameleader_settings_batch_team_success'),
      text: i18n.__('gameleader_settings_batch_team_success_text'),
    });
  } catch (error) {
    await tell({
      kind: 'error',
      title: i18n.__('gameleader_settings_batch_team_error'),
      text: whyRefused(error),
    });
  }
}

/** Makes numbered teams, while players can make none. */
export const BatchForm = observer(() => {
  const { group, groupId, teams, theme } = useConsole();
  const [isBusy, setBusy] = useState(false);
  const form = useForm<Batch>({
    initialValues: { prefix: '', amount: '', teamSize: '', pinCode: '', random: false, accessCode: false },
    validate: values =>
      Object.fromEntries(
        missingIn(values).map(field => [
          field,
          field === 'pinCode' && values.pinCode
            ? i18n.__('gameleader_settings_batch_team_pincode_error')
            : `${i18n.__(captions[field])} ${i18n.__('gameleader_settings_is_required')}`,
        ]),
      ),
  });
  const { locked, archived, enforceTeamCount, groupTeamCount } = group;
  const most = enforceTeamCount ? plannedTeams(group) : groupTeamCount;
  const isFull = !!most && teams.length >= most;
  const disabled = !locked || isFull || archived;
  const { amount, random } = form.values;
  const isTooMany = Number(amount) > oneCall.teams;

  async function create({ prefix, amount, teamSize, pinCode, random, accessCode }: Batch): Promise<void> {
    setBusy(true);
    const created = createBatchTeams(groupId, prefix, amount, teamSize, pinCode, random, accessCode);
    await Promise.allSettled([created]);
    setBusy(false);
    await tellOutcome(created);
  }

  const field = (name: keyof typeof captions) => ({
    ...form.getInputProps(name),
    label: i18n.__(captions[name]),
    withAsterisk: true,
    disabled,
    autoComplete: 'off',
  });
  return (
    <ItemCard component="section">
      <h2>{i18n.__('gameleader_settings_batch_team_creation')}</h2>
      {!locked && <Alert>{i18n.__('gameleader_settings_batch_team_create_disabled')}</Alert>}
      {(enforceTeamCount || isFull) && (
        <Alert>
          {i18n.__('new_player_onboarding_intro_capacity_text_t', { current: teams.length, max: most ?? '' })}
        </Alert>
      )}
      <form noValidate onSubmit={form.onSubmit(create, focusFirstError(form))}>
        <Stack>
          <TextInput {...field('prefix')} placeholder={i18n.__(captions.prefix)} />
          <TextInput {...field('amount')} type="number" min={1} max={100} />
          {isTooMany && (
            <Alert color="red" icon={<CircleAlert aria-hidden />} role="alert">
              {i18n.__('gameleader_settings_batch_team_amount_error')}
            </Alert>
          )}
          <TextInput {...field('teamSize')} type="number" min={1} />
          <Radio.Group
            label={i18n.__(captions.pinCode)}
            withAsterisk
            value={random ? 'random' : 'default'}
            onChange={value => form.setFieldValue('random', value === 'random')}
          >
            <Stack gap="xs" mt={4}>
              <div className="pin-choice">
                <Radio value="default" disabled={disabled} aria-label={i18n.__(captions.pinCode)} />
                <TextInput
                  {...field('pinCode')}
                  label={undefined}
                  aria-label={i18n.__(captions.pinCode)}
                  placeholder={i18n.__(captions.pinCode)}
                  inputMode="numeric"
                  maxLength={4}
                  disabled={disabled || random}
                />
              </div>
              <Radio value="random" label={fixed.random} disabled={disabled} />
            </Stack>
          </Radio.Group>
          <Checkbox
            {...form.getInputProps('accessCode', { type: 'checkbox' })}
            label={i18n.__('gameleader_settings_batch_team_quick_access')}
            disabled={disabled}
          />
          {!disabled && <Alert>{i18n.__('gameleader_settings_batch_team_create_warning')}</Alert>}
          <Button
            type="submit"
            className={inColours(theme, 'buttonPrimary', 'textButtonPrimary')}
            disabled={disabled || isTooMany}
          >
            {i18n.__('gameleader_settings_batch_team_create')}
          </Button>
        </Stack>
      </form>
      <Modal
        opened={isBusy}
        onClose={() => {}}
        withCloseButton={false}
        closeOnClickOutside={false}
        closeOnEscape={false}
        aria-label={i18n.__('gameleader_settings_batch_team_processing')}
      >
        <Stack align="center" p="md">
          <Loader />
          <Text role="status">{i18n.__('gameleader_settings_batch_team_processing')}</Text>
        </Stack>
      </Modal>
    </ItemCard>
  );
});
