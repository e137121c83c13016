/*
 * Lets players write or send a photo to the game leader. The text lives in a client state key
 * rather than in the component: each change writes it there, and the form reads it back, sends it
 * and empties it. Photos take their own way through the camera or the uploader and leave the text
 * untouched. The photo button is missing in games that hide the camera.
 */
import { observer } from 'mobx-react-lite';
import type { FormEvent } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { clientState } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { draftMessage, sendMessage } from '#ui/chat/waiting-messages.ts';
import { FileInput } from '#ui/file-input.tsx';
import { Icon } from '#ui/icon.tsx';
import { useGrowingField } from '#ui/use-growing-field.ts';
import { usePlay } from '../play/play.ts';
import { PhotoCapture } from '../uploads/photo-capture.ts';
import { uploader } from '../uploads/uploader.ts';

/** Sends a photo to the game leader: from the phone's own camera, or as browsers offer it. */
const PhotoSign = observer(() =>
  phone.isApp ? (
    <button type="button" onClick={() => void PhotoCapture.takePhoto('camera')}>
      <Icon name="camera" size={26} label={i18n.__('new_player_camera_selector_camera')} />
    </button>
  ) : (
    <FileInput
      className="photoPicker"
      label={i18n.__('new_player_camera_selector_gallery')}
      name="picture"
      accept="image/*"
      onChoose={file => void uploader.startPhotoUpload(file)}
    >
      <Icon name="camera" size={26} />
    </FileInput>
  ),
);

/** The line in which players write to the game leader. Only its button sends: a new line stays in the text. */
export const ChatComposer = observer(() => {
  const { group, team, theme } = usePlay();
  // The key belongs to the team, so the field, the send button and the handler below all work on
  // the same draft.
  const draft = draftMessage(team._id);
  const text = clientState.get(draft);
  const field = useGrowingField(text);

  const send = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // The button is disabled for an empty text too; this check covers a submit that comes another
    // way.
    if (!text) return;
    // Emptying the draft doesn't touch `text`, which still holds what this render has read, so the
    // whole message goes out below.
    clientState.set(draft, undefined);
    sendMessage({ from: { teamId: team._id, groupId: group._id }, message: text });
  };

  const caption = i18n.__('new_player_inbox_chat_placeholder');
  return (
    <form className="chatComposer" style={themeProvider.chatComposer(theme)} onSubmit={send}>
      {!group.game.genericProperties.gameTypeHideCamera && <PhotoSign />}
      <textarea
        ref={field}
        rows={2}
        aria-label={caption}
        placeholder={caption}
        value={text}
        onChange={({ currentTarget }) => clientState.set(draft, currentTarget.value || undefined)}
      />
      <button type="submit" disabled={!text}>
        <Icon name="plane" size={26} label={i18n.__('player_chat_send')} />
      </button>
    </form>
  );
});
