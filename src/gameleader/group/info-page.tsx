import { published, type TeamDetail } from '#model/published.ts';
import './group-pages.css';
import { Button, TextInput } from '@mantine/core';
import Images from 'lucide-react/icons/images';
import { observer } from 'mobx-react-lite';
import { inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { AccessCodePicture } from '#ui/access-code-picture.tsx';
import { downloadRecords } from '#ui/group-records.ts';
import { tellFailure } from '#ui/kit/dialogs.tsx';
import { useConsole } from '../console.ts';
import { ItemCard } from '../ui/item-card.tsx';
import { PageBody } from '../ui/page-body.tsx';
import { PageLoading } from '../ui/page-loading.tsx';
import { ResultsMail } from './results-mail.tsx';
import { TeamLogins } from './team-logins.tsx';

const loginFields: TeamDetail[] = ['teamPIN', 'teamAccessCode'];

const Shown = observer(({ caption, value }: { caption: TextKey; value: string }) => (
  <TextInput readOnly size="md" label={i18n.__(caption)} value={value} onFocus={event => event.target.select()} />
));

/** The page with the codes of the group, and its sheet and downloads. */
export default observer(function GameleaderInfo() {
  const { group, groupId, theme } = useConsole();
  const { groupName, groupGameCode, groupAccessCode, lobbyGroup } = group;
  const isReady = useSubscriptions([published.Teams({ teamOrGroup: groupId, fields: loginFields })]);
  return (
    <PageBody>
      <ItemCard component="section">
        <h2>{i18n.__('gameleader_info_login')}</h2>
        <div className="group-logins">
          {lobbyGroup ? (
            <Shown caption="login_lobby_code" value={groupName} />
          ) : (
            <div>
              <Shown caption="gameleader_info_group_name" value={groupName} />
              <Shown caption="gameleader_info_game_code" value={groupGameCode} />
              <Shown caption="gameleader_info_access_code" value={groupAccessCode} />
            </div>
          )}
          <figure>
            <AccessCodePicture group={group} size={130} />
            {!lobbyGroup && <figcaption>{i18n.__('gameleader_info_in_app')}</figcaption>}
          </figure>
        </div>
      </ItemCard>
      <TeamLogins disabled={!isReady} />
      <ItemCard component="section">
        <h2>{i18n.__('gameleader_info_media')}</h2>
        <Button
          className={inColours(theme, 'buttonPrimary', 'textButtonPrimary')}
          leftSection={<Images size={20} aria-hidden />}
          onClick={() => void downloadRecords('photos', group).catch(tellFailure)}
        >
          {i18n.__('gameleader_info_download_media')}
        </Button>
        <ResultsMail />
      </ItemCard>
      {!isReady && <PageLoading />}
    </PageBody>
  );
});
