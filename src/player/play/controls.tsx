/*
 * Draws the round buttons over the map, which lead to the play routes of the current group. Group
 * and team come from `usePlay`, and the game's settings decide which buttons appear and where the
 * inbox button goes.
 */
import './controls.css';
import { observer } from 'mobx-react-lite';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { MessageCount } from '#model/play/messages.ts';
import { goTo } from '#ui/navigation.ts';
import { RoundButton } from '../ui/button.tsx';
import { inboxNames } from './inbox-names.ts';
import { buttonTriggers, hasCodesToScan, openInboxItems } from './open-things.ts';
import { usePlay } from './play.ts';

/** The way to the assignments and the chat, with the number of open assignments and unread messages. */
export const InboxButton = observer(() => {
  const { group, team } = usePlay();
  // Picks both the label and the route, which have to agree. The count covers assignments and
  // messages together, whichever page opens.
  const isAssignmentsFirst = group.game.genericProperties.gameTypeSwitchInbox;
  return (
    <RoundButton
      icon="chat"
      label={inboxNames(group)[isAssignmentsFirst ? 'assignments' : 'chat']}
      count={openInboxItems(team, MessageCount.live.findOne(team._id)?.count)}
      onClick={() => goTo(isAssignmentsFirst ? 'play.assignments_new' : 'play.inbox_new', { _id: group._id })}
    />
  );
});

/** The buttons on the map beside the lower bubble, as far as this game has a use for them. */
export const Controls = observer(() => {
  const { group, team } = usePlay();
  const _id = group._id;
  // Triggers that aren't active still keep the button on the map, but its count leaves them out:
  // with three triggers and one active it shows 1.
  const triggers = buttonTriggers(team);
  // Decides between camera and scanner, which never show together: the scan button needs a hidden
  // camera as well as codes to scan.
  const hidesCamera = group.game.genericProperties.gameTypeHideCamera;
  return (
    <nav className="playControls">
      {triggers.length > 0 && (
        <RoundButton
          icon="bolt"
          label={fixed.triggers}
          count={triggers.filter(({ genericProperties }) => genericProperties.eventActive).length}
          onClick={() => goTo('play.triggers', { _id })}
        />
      )}
      {!hidesCamera && (
        <RoundButton
          icon="camera"
          label={i18n.__('player_camera')}
          onClick={() => goTo('play.camera_select_new', { _id })}
        />
      )}
      {hidesCamera && hasCodesToScan(team) && (
        <RoundButton
          icon="scan"
          label={i18n.__('new_player_camera_selector_qr')}
          onClick={() => goTo('play.qr_scanner_new', { _id })}
        />
      )}
    </nav>
  );
});
