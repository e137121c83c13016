/*
 * Shows the credit balance of a customer with a link to the credits page, and a form for the
 * warning threshold. The threshold is read for the user's group after the first render and handed
 * to the form as its stored value. Saving turns the typed text into a whole number, sends it, and
 * makes that number the new stored value.
 */
import { Button, Group, Input, Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { NumberField } from '#admin/ui/number-field.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { Unsaved } from '#admin/ui/unsaved.tsx';
import { globals } from '#core/globals.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { getSettingsForUserGroup, setCreditsWarningThreshold } from '#model/office/settings-operations.ts';
import type { User } from '#platform/shared/users.ts';
import { useWork } from '#ui/kit/work.ts';
import { pathTo } from '#ui/navigation.ts';
import { showNotice } from '#ui/notices.ts';

/** The credits of a customer, and the balance below which there is a warning. */
export const CreditSettings = observer(({ user }: { user: User }) => {
  // Empty until the settings have been read. The type allows text as well as numbers because the
  // field can hold either.
  const [stored, setStored] = useState<{ threshold: string | number }>({ threshold: '' });
  const { isBusy, run } = useWork();
  const form = useOfficeForm({ about: 'credits warning', stored, isBusy });
  useEffect(() => {
    // The default parameter steps in for undefined, so a group without a threshold of its own and
    // a failed read both show the general default. A stored 0 is kept as 0.
    const show = (threshold: number = globals.DEFAULT_CREDIT_THRESHOLD) => setStored({ threshold });
    getSettingsForUserGroup(user.group).then(
      stored => show(stored?.public?.CREDITS_THRESHOLD),
      () => show(),
    );
  }, [user.group]);

  const save = async (typed: typeof stored) => {
    // Text that is no number becomes 0, as does an empty field; 12.6 becomes 13.
    const threshold = Math.round(Number(typed.threshold) || 0);
    // A rejection here skips the steps below, so no success is announced and the stored value
    // stays as it was.
    await setCreditsWarningThreshold(user._id, threshold);
    // The form is told the values as they were typed, while the state gets the rounded number:
    // after typing 12.6 these are 12.6 and 13.
    form.acknowledge(typed);
    setStored({ threshold });
    showNotice({ kind: 'success', message: i18n.__('admin_change_saved'), options: {} });
  };

  return (
    <>
      <Group justify="space-between">
        <Input.Wrapper label={fixed.credits} labelElement="div">
          <Text>
            {i18n.__('admin_credits_current_amount')}: <strong>{user.credits ?? 0}</strong>
          </Text>
        </Input.Wrapper>
        <Button component="a" href={pathTo('adminCredits')} variant="light">
          {i18n.__('admin_settings_credits_manage')}
        </Button>
      </Group>
      <form noValidate onSubmit={form.onSubmit(typed => void run(() => save(typed)))}>
        <Group align="end">
          <NumberField flex={1} label={i18n.__('admin_credits_warning_label')} {...form.getInputProps('threshold')} />
          <Button type="submit" variant="default" loading={isBusy}>
            {i18n.__('admin_save_button')}
          </Button>
          <Unsaved form={form} />
        </Group>
      </form>
    </>
  );
});
