/*
 * Puts together the forms of three kinds of message from shared parts and offers them by action
 * kind. The parts are elements created once, when the module loads, and tied to the form by field
 * names. The older kind picks its parts by the value of readConfirm, while the other two have a
 * fixed set.
 */
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import type { ActionKind } from '#model/content/actions.ts';
import { useActionEditor } from './action-editor.ts';
import { Opening, TimeLimit, Title } from './assignment-fields.tsx';
import { Choice, Flag, TextsField } from './fields.tsx';
import { MediaSection } from './media/media-section.tsx';
import { ContinueText, Link, sticky } from './message-fields.tsx';
import { PagesOfMessage } from './pages-of-message.tsx';

/**
 * One element can stand in several forms, since React elements are never changed after they are
 * made.
 */
const message = <TextsField name="message" label="message" long required="admin_sendmessage_error_text" />;

const toTheChat = (
  <>
    <Choice
      name="appliesTo"
      label="admin_sendmessage_to_caption"
      required
      otherwise="team"
      options={[
        ['team', 'admin_sendmessage_to_user'],
        ['group', 'admin_sendmessage_to_all'],
      ]}
    />
    <Flag name="silent" label="admin_silent" help="admin_silent_caption" />
  </>
);

const confirmed = (
  <>
    <TimeLimit label="admin_max_time_message" />
    <Opening />
    {sticky}
  </>
);

/** The form of the older kind of message, which either is confirmed or goes to the chat. */
const Message = observer(() => {
  const { form } = useActionEditor();
  // Read from the form's current values, so the choice further down swaps the title, the button's
  // text and the closing fields at once. An unset value leads to the chat.
  const isAssignment = form.values.readConfirm;
  return (
    <>
      {isAssignment && <Title />}
      {message}
      <Link />
      {isAssignment && <ContinueText />}
      <MediaSection />
      <Choice
        name="readConfirm"
        label="admin_sendmessage_read_confirmation"
        otherwise={false}
        options={[
          [true, 'admin_sendmessage_read_confirmation_assignment'],
          [false, 'admin_sendmessage_read_confirmation_chat'],
        ]}
      />
      {isAssignment ? confirmed : toTheChat}
    </>
  );
});

/**
 * `satisfies` checks the keys against the action kinds but keeps the exact type, so looking up one
 * of these three never gives undefined.
 */
export const messageForms = {
  sendmessage: <Message />,
  sendchatmessage: (
    <>
      {message}
      <Link />
      <MediaSection />
      {toTheChat}
    </>
  ),
  sendassignmentmessage: (
    <>
      <PagesOfMessage />
      <ContinueText />
      {confirmed}
    </>
  ),
} satisfies Partial<Record<ActionKind, ReactNode>>;
