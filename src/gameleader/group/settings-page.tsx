import { published } from '#model/published.ts';
import './group-pages.css';
import { Button } from '@mantine/core';
import Lock from 'lucide-react/icons/lock';
import LockOpen from 'lucide-react/icons/lock-open';
import { observer } from 'mobx-react-lite';
import { inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { toggleGroupLock } from '#model/places/group-operations.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { useConsole } from '../console.ts';
import { ItemCard } from '../ui/item-card.tsx';
import { PageBody } from '../ui/page-body.tsx';
import { PageLoading } from '../ui/page-loading.tsx';
import { BatchForm } from './batch-form.tsx';
import { TeamLogins } from './team-logins.tsx';

const LockRow = observer(() => {
  const { group, groupId, theme } = useConsole();
  const { locked } = group;
  const Sign = locked ? LockOpen : Lock;
  return (
    <ItemCard component="section">
      <div className="lock-row">
        <span>{i18n.__(locked ? 'gameleader_settings_group_locked' : 'gameleader_settings_group_unlocked')}</span>
        <Button
          className={inColours(theme, 'buttonPrimary', 'textButtonPrimary')}
          leftSection={<Sign size={20} aria-hidden />}
          onClick={() => void toggleGroupLock(groupId, !locked).catch(error => console.warn(error))}
        >
          {i18n.__(locked ? 'gameleader_settings_unlock_team_creation' : 'gameleader_settings_lock_team_creation')}
        </Button>
      </div>
    </ItemCard>
  );
});

/** The page with the choice whether players make their teams or the game leader does. */
export default observer(function GameleaderSettings() {
  const { groupId } = useConsole();
  const isReady = useSubscriptions([
    published.Teams({
      teamOrGroup: groupId,
      fields: ['teamPIN', 'teamAccessCode'],
    }),
  ]);
  return (
    <PageBody>
      <LockRow />
      <BatchForm />
      <TeamLogins disabled={!isReady} />
      {!isReady && <PageLoading />}
    </PageBody>
  );
});
