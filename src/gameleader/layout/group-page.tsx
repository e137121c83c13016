import { Button, Stack, Text, Title } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useContext, useEffect } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { pathTo } from '#ui/navigation.ts';
import { isUnscopedGameleader } from '#ui/rights.ts';
import { ConsoleContext } from '../console.ts';
import { announceOpenActions } from './follow-group.ts';

const GroupMissing = observer(() => (
  <Stack m="auto" p="xl" ta="center" align="center">
    <Title order={2}>{i18n.__('gameleader_group_missing_caption')}</Title>
    <Text>{i18n.__('gameleader_group_missing_text')}</Text>
    {isUnscopedGameleader() && (
      <Button component="a" size="lg" href={pathTo('gameleaderGroupSelection')}>
        {i18n.__('gameleader_menu_groupselection_linktext')}
      </Button>
    )}
  </Stack>
));

/** Shows a page of the console once its data are here. */
export const GroupPage = observer(({ children }: { children: ReactNode }) => {
  const console = useContext(ConsoleContext);
  useEffect(() => {
    return console && announceOpenActions(console);
  }, [console]);
  if (console && !console.foundGroup) return <GroupMissing />;
  return children;
});
