import * as fixed from '#core/i18n/fixed-texts.ts';
import { published } from '#model/published.ts';
import './messages-page.css';
import MessagesSquare from 'lucide-react/icons/messages-square';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import { inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { MessageCount } from '#model/play/messages.ts';
import type { Team } from '#model/play/teams.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { ChatComposer } from '#ui/chat/chat-composer.tsx';
import { pathTo } from '#ui/navigation.ts';
import { useConsole } from '../console.ts';
import { PageBody } from '../ui/page-body.tsx';
import { sendingFrom, sendToTeams } from './send-to-teams.ts';

/** Leads to the conversation with a team, and shows the number of unread messages. */
const ChatLink = observer(({ team: { _id: _team, groupId: _id } }: { team: Team }) => {
  const { theme } = useConsole();
  const count = MessageCount.live.findOne(`host-${_team}`)?.count ?? 0;
  return (
    <a
      className={`chat-link ${inColours(theme, 'buttonPrimary', 'textButtonPrimary')}`}
      href={pathTo('gameleaderMessagesToTeam', { _id, _team })}
    >
      {fixed.chat}
      <MessagesSquare size={20} aria-hidden />
      {count > 0 && <b className={`${theme.menuBadge} white-text`}>{count}</b>}
    </a>
  );
});

interface RecipientProps {
  name: string;
  isChosen: boolean;
  choose(): void;
  children?: ReactNode;
}

const RecipientRow = observer(({ name, isChosen, choose, children }: RecipientProps) => (
  <li className={inColours(useConsole().theme, 'itemBackground', 'textItem')}>
    <button type="button" className="recipient" aria-pressed={isChosen} onClick={choose}>
      {name}
    </button>
    {children}
  </li>
));

/** The teams, each with its conversation; one or all of them can be written to from here. */
export default observer(function GameleaderMessages() {
  const { groupId, teams, theme, uploader } = useConsole();
  // The id of the chosen team, or "game" for all.
  const [chosen, setChosen] = useState<string>();
  const isReady = useSubscriptions([
    published['unread-message-count']({
      teamOrGroup: groupId,
      isGroup: true,
      forHost: true,
      ofEachTeam: true,
    }),
  ]);
  // A half-written text stays when a team joins meanwhile.
  const [wasReady, setWasReady] = useState(isReady);
  if (isReady && !wasReady) setWasReady(true);
  if (!isReady && !wasReady) return <p>{fixed.loading}</p>;

  const everybody = i18n.__('gameleader_all_teams_caption');
  const recipients = teams.filter(({ _id }) => chosen === 'game' || _id === chosen);
  const teamName = chosen === 'game' ? i18n.__('gameleader_messages_recipient_all_teams') : recipients[0]?.teamName;
  return (
    <>
      <PageBody>
        <ul className="recipients">
          <RecipientRow name={everybody} isChosen={chosen === 'game'} choose={() => setChosen('game')} />
          {teams.map(team => (
            <RecipientRow
              key={team._id}
              name={team.teamName}
              isChosen={chosen === team._id}
              choose={() => setChosen(team._id)}
            >
              <ChatLink team={team} />
            </RecipientRow>
          ))}
        </ul>
      </PageBody>
      {chosen && teamName && (
        <div className="message-line">
          <ChatComposer
            to={{ teamId: chosen, teamName }}
            from="host"
            caption
            draft={groupId}
            sending={sendingFrom(groupId, teamName)}
            theme={theme}
            startUploadCallback={uploader.startPhotoUploadCallback()}
            submitHandler={message => sendToTeams(recipients, { message, recipient: teamName, draft: groupId })}
          />
        </div>
      )}
    </>
  );
});
