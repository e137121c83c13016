import { Button, Stack, Title } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import { pathTo } from '#ui/navigation.ts';

/** The group whose game leader has no login without it. A sign-out forgets it. */
const ownGroup = stateKey<string>('ledGroup', { keep: 'login' });

/** Remembers a group whose game leader has no login without it. */
export function rememberOwn(groupId: string): void {
  if (pageClient().user?.groupId === groupId) clientState.set(ownGroup, groupId);
}

/** Whether the game leader's login has gone: with the game, or from another tab. Observed. */
export const isOver = (groupId: string | undefined): boolean =>
  !!groupId && !pageClient().userId && clientState.get(ownGroup) === groupId;

/** The text that such a game leader reads in place of the console. */
export const GameOver = observer(() => (
  <Stack component="main" m="auto" p="xl" maw="32rem" h="100dvh" ta="center" align="center" justify="center">
    <Title order={1} size="h3">
      {i18n.__('gameleader_group_over_or_left')}
    </Title>
    <Button component="a" size="lg" href={pathTo('login')}>
      {i18n.__('login_sign_in')}
    </Button>
  </Stack>
));
