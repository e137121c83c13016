import { published } from '#model/published.ts';
import './group-print.css';
import { Button, Group as Row } from '@mantine/core';
import Download from 'lucide-react/icons/download';
import { observer } from 'mobx-react-lite';
import { DEFAULT_THEME } from '#core/default-theme.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { inlineMarkup } from '#core/inline-marks.ts';
import { GroupStats } from '#model/office/statistics.ts';
import { removalDay, writeGameDay } from '#model/places/game-day.ts';
import { type Group, Groups } from '#model/places/groups.ts';
import { rankingOf } from '#model/play/ranking.ts';
import { lastPlayOf } from '#model/play/teams.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { AccessCodePicture, AccessLinkPicture } from '#ui/access-code-picture.tsx';
import { selectedAdminGroup } from '#ui/client-state.ts';
import { downloadRecords, isWanted } from '#ui/group-records.ts';
import { tellFailure } from '#ui/kit/dialogs.tsx';
import { Kit } from '#ui/kit/kit.tsx';
import { LocalSite } from '#ui/kit/local-site.tsx';
import { CentredLoading } from '#ui/layouts.tsx';
import { currentPage } from '#ui/navigation.ts';
import { useAccessLink } from '#ui/player-links.ts';
import { Highscores } from '../scores/highscores.tsx';
import { finalSnapshot } from './final-snapshot.ts';

// The older colours give texts on items a class that no style sheet knows: the usual text colour stands in.
const look = { ...DEFAULT_THEME, textItem: DEFAULT_THEME.text };

/** A game that visitors started has nothing but its own code. */
const LobbySheet = observer(({ group }: { group: Group }) => (
  <>
    <h1>{i18n.__('login_lobby_code')}:</h1>
    <output className="access-code">{group.groupName}</output>
    <AccessCodePicture group={group} size={320} />
    <LocalSite className="off-paper" />
  </>
));

/** The sheet with the codes of a group. */
const AccessSheet = observer(({ group }: { group: Group }) => {
  const { groupAccessCode, groupName, groupGameCode } = group;
  const byCamera = i18n.__('admin_rollout_group_by_camera');
  return (
    <>
      <h1>{i18n.__('admin_rollout_group_access_code_caption')}:</h1>
      <output className="access-code">{groupAccessCode}</output>
      <div className="pictures">
        <figure>
          <figcaption>{i18n.__('admin_rollout_group_in_app')}</figcaption>
          <AccessCodePicture group={group} size={300} />
        </figure>
        <figure>
          <figcaption>{byCamera}</figcaption>
          <AccessLinkPicture accessCode={groupAccessCode} name={byCamera} size={300} />
        </figure>
      </div>
      <p className="address">{useAccessLink(groupAccessCode)}</p>
      <LocalSite className="off-paper" />
      <h2>{i18n.__('admin_settings_users_create_username_caption')}:</h2>
      <output>{groupName}</output>
      <h2>{i18n.__('admin_rollout_group_code_caption')}:</h2>
      <output>{groupGameCode}</output>
    </>
  );
});

const RecordsButton = observer(({ what, group }: { what: 'photos' | 'logs'; group: Group }) => {
  const open = async () => {
    if (await isWanted(what)) await downloadRecords(what, group).catch(tellFailure);
  };
  return (
    <Button leftSection={<Download size={18} aria-hidden />} onClick={() => void open()}>
      {i18n.__(`admin_email_${what}_download`)}
    </Button>
  );
});

/** The results of a game that is over. */
const Results = observer(({ group }: { group: Group }) => {
  const snapshots = GroupStats.live.find({ 'group._id': group._id });
  const final = finalSnapshot(group, snapshots);
  const ranking = final ? rankingOf(final.group.game, final.teams, { allValues: true }) : [];
  const lastPlay = lastPlayOf(snapshots.flatMap(({ teams }) => teams));
  const values = {
    groupName: group.groupName,
    removeDate: writeGameDay(removalDay(group.groupGameDate, lastPlay)),
  };
  return (
    <>
      <h1>{group.groupName}</h1>
      <p>{inlineMarkup(i18n.markup('admin_rollout_group_archived_text', values))}</p>
      <Row justify="center" className="off-paper" my="md">
        <RecordsButton what="photos" group={group} />
        <RecordsButton what="logs" group={group} />
      </Row>
      {ranking.length > 0 && <Highscores list={ranking} theme={look} showPlayerCount />}
    </>
  );
});

/** A sheet of one group, to be printed: its codes, or after the game its results. */
export default observer(function AdminGroupPrint() {
  const { _gameId = '', _groupId = '' } = currentPage().params;
  const partition = clientState.get(selectedAdminGroup) || (pageClient().user?.group ?? null);
  const isReady = useSubscriptions([
    published.Groups({ locationId: _gameId, partition }),
    published.GroupStats({ groupId: _groupId, partition }),
    published.Icons({ shownId: _groupId }),
  ]);
  const group = Groups.live.findOne(_groupId);
  if (!isReady || !group) return <CentredLoading />;
  const Sheet = group.archived ? Results : group.lobbyGroup ? LobbySheet : AccessSheet;
  return (
    <Kit>
      <main className="group-print">
        <Sheet group={group} />
      </main>
    </Kit>
  );
});
