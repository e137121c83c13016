import { observer } from 'mobx-react-lite';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { useActionEditor } from './action-editor.ts';
import { Flag, Row, TextsField, writtenText } from './fields.tsx';

/** The button below a message that leads out of the game: an address needs a text, and a text an address. */
export const Link = observer(({ at = '' }: { at?: '' | `pages.${number}.` }) => {
  const { form } = useActionEditor();
  const [url, text] = [`${at}linkUrl`, `${at}linkText`] as const;
  return (
    <Row>
      <TextsField
        name={url}
        label="admin_link_URL"
        placeholder={fixed.url}
        required={writtenText(form, text) ? 'admin_link_URL_error_text' : undefined}
        pattern={['URL', 'admin_link_URL_error_text']}
      />
      <TextsField
        name={text}
        label="admin_link_text"
        required={writtenText(form, url) ? 'admin_link_text_error_text' : undefined}
      />
    </Row>
  );
});

/** The text of the button with which a team confirms a message. */
export const ContinueText = observer(() => (
  <TextsField
    name="continueText"
    label="admin_sendmessage_button"
    placeholder={i18n.__('player_assignments_message_read_buttontext', {}, clientState.get(editingLang))}
  />
));

export const sticky = <Flag name="sticky" label="admin_sticky" help="admin_sticky_caption" />;
