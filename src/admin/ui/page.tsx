import { ActionIcon, Group, Title } from '@mantine/core';
import ArrowLeft from 'lucide-react/icons/arrow-left';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { useBeginAtTop } from './begin-at-top.ts';
import { belowBar } from './beside-bars.ts';
import { Quiet } from './quiet.tsx';
import './page.css';
import { i18n } from '#core/i18n/i18n.ts';
import { PageParts } from '#ui/if-drawable.tsx';

interface PageProps {
  title: ReactNode;
  /** A line about what the page shows. */
  note?: ReactNode;
  /** The address that the back button leads to: `pathTo('adminMain')`, for example. */
  back?: string;
  /** Buttons for the page as a whole. */
  actions?: ReactNode;
  /** How wide it may grow: for forms, for lists and columns, or over the whole screen. */
  width?: 'form' | 'columns' | 'screen';
  children: ReactNode;
}

/** A page of the back office: its head stays in sight while the rest scrolls. */
export const Page = observer(({ title, note, back, actions, width = 'columns', children }: PageProps) => {
  useBeginAtTop();
  return (
    <main className={`office-page ${width}`}>
      <header ref={belowBar}>
        <Group gap="sm" wrap="nowrap" miw={0}>
          {back && (
            <ActionIcon component="a" href={back} aria-label={i18n.__('back_linktext')}>
              <ArrowLeft size={20} aria-hidden />
            </ActionIcon>
          )}
          <div className="office-page-title">
            <Title order={1}>{title}</Title>
            {note && <Quiet>{note}</Quiet>}
          </div>
        </Group>
        {actions && <Group gap="xs">{actions}</Group>}
      </header>
      <PageParts>{children}</PageParts>
    </main>
  );
});

/** Cards side by side, as many as there is room for. */
export const Columns = observer(({ children }: { children: ReactNode }) => (
  <div className="office-columns">
    <PageParts>{children}</PageParts>
  </div>
));
