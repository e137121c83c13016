/*
 * Lists the mail addresses of a customer and lets the reader add and remove the secondary ones.
 * The first address of the user record is shown without a delete button; the others come from the
 * server into local state. Adding and removing both go through change, which does the work and
 * then reads the list anew, so the page shows what the server holds and not a guess.
 */
import { Button, Group, Input, Text, TextInput } from '@mantine/core';
import Trash from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useCallback, useEffect, useState } from 'react';
import { Lines } from '#admin/ui/lines.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import {
  addAdminSecondaryEmail,
  getAdminSecondaryEmails,
  removeAdminSecondaryEmail,
} from '#model/office/settings-operations.ts';
import type { User } from '#platform/shared/users.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { useWork } from '#ui/kit/work.ts';

/** The receivers of the mails that the system writes to the customer. */
export const MailRecipients = observer(({ user: { _id: userId, emails } }: { user: User }) => {
  const [others, setOthers] = useState<string[]>([]);
  const { isBusy, run } = useWork();
  const form = useOfficeForm({ about: 'mail recipient', stored: { address: '' }, isBusy });

  // A failed read is logged and leaves the list as it was; the promise does not reject, so callers
  // need no handler. It is remembered per userId because the effect below depends on its identity:
  // a new function at each render would fetch again and again.
  const fetchOthers = useCallback(() => getAdminSecondaryEmails(userId).then(setOthers, console.warn), [userId]);
  // The void matters: React takes what an effect returns for its cleanup function, and a promise
  // is none.
  useEffect(() => void fetchOthers(), [fetchOthers]);

  const change = (work: () => Promise<unknown>) =>
    run(async () => {
      // If the work fails, the list is not read again and the error goes to run.
      await work();
      await fetchOthers();
    });
  const add = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Taken before the request starts, so that acknowledge gets the values that were sent, even if
    // somebody types on meanwhile.
    const sent = form.getValues();
    void change(async () => {
      await addAdminSecondaryEmail(userId, sent.address.trim());
      form.acknowledge(sent);
    });
  };

  return (
    <Input.Wrapper label={fixed.sendMailsTo} labelElement="div">
      <Lines>
        {emails?.[0] && (
          <li>
            {emails[0].address} {fixed.admin}
          </li>
        )}
        {others.map(address => (
          <li key={address}>
            <Text span truncate>
              {address}
            </Text>
            <SignButton
              label={`${i18n.__('admin_delete_button')}: ${address}`}
              sign={Trash}
              onClick={() => change(() => removeAdminSecondaryEmail(userId, address))}
            />
          </li>
        ))}
      </Lines>
      <Group component="form" gap="xs" onSubmit={add}>
        <TextInput
          flex={1}
          inputMode="email"
          autoComplete="off"
          aria-label={i18n.__('admin_credits_email')}
          placeholder={i18n.__('admin_credits_email')}
          {...form.getInputProps('address')}
        />
        <Button type="submit" variant="default" loading={isBusy}>
          {i18n.__('add')}
        </Button>
      </Group>
    </Input.Wrapper>
  );
});
