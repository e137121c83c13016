import './account-page.css';
import { Paper, Stack } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { Kit } from '#ui/kit/kit.tsx';
import { FormLayout } from '#ui/layouts.tsx';
import { UnseenHeading } from '#ui/unseen-heading.tsx';

/** A page that is one form around an account. */
export const AccountPage = observer(({ title, children }: { title: string; children: ReactNode }) => (
  <Kit>
    <div className="account-page">
      <UnseenHeading>{title}</UnseenHeading>
      <FormLayout>
        <Paper p="lg">
          <Stack>{children}</Stack>
        </Paper>
      </FormLayout>
    </div>
  </Kit>
));
