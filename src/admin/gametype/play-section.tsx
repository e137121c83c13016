/*
 * Shows the message mode, the names of the chat and assignment buttons, and the switches for
 * inbox, camera and playing without positions. Each input reads and writes its own field of the
 * shared form. The overlay picture appears only while the switch for playing without positions is
 * on, and unlike the other fields it can store its change at once.
 */
import { Select, Switch } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { Section } from '#admin/ui/section.tsx';
import { TranslatedInput } from '#admin/ui/translated-input.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { GameType } from '#model/content/game-types.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { messageModes } from './game-type-values.ts';
import { OverlayImage } from './overlay-image.tsx';
import type { GameTypeForm } from './settings-form.tsx';

/** The name of a button unless the author gives one. */
const btnPlaceholder = (button: 'chat' | 'assignments') => {
  // The language being edited, which may differ from that of the office. Only the inner text below
  // is asked for in it, so the sentence around it stays in the office's language while the default
  // name matches what is being typed.
  const language = clientState.get(editingLang);
  // For `chat` the inner key becomes `new_player_inbox_navigation_chat`, and its text is put into
  // the placeholder as `default`. The button argument is therefore part of a text key and can't be
  // renamed by itself.
  return i18n.__('admin_gametype_assignment_button_placeholder', {
    default: i18n.__(`new_player_inbox_navigation_${button}`, {}, language),
  });
};

/**
 * `gameType` is needed only for its id, which tells the overlay picture whether there is a stored
 * game type to write to.
 */
interface PlaySectionProps {
  gameType: GameType | undefined;
  form: GameTypeForm;
}

/** The settings of the buttons and messages that players find beside the triggers. */
export const PlaySection = observer(({ gameType, form }: PlaySectionProps) => (
  <Section title={i18n.__('admin_gametype_play_caption')}>
    <Select
      label={i18n.__('admin_gametype_message_mode')}
      data={messageModes.map(value => ({ value, label: i18n.__(`admin_gametype_message_mode_${value}`) }))}
      allowDeselect={false}
      {...form.getInputProps('gameTypeMessageMode')}
    />
    <TranslatedInput
      label={i18n.__('admin_gametype_chat_button')}
      placeholder={btnPlaceholder('chat')}
      {...form.getInputProps('gameTypeChatButton')}
    />
    <TranslatedInput
      label={i18n.__('admin_gametype_assignment_button')}
      placeholder={btnPlaceholder('assignments')}
      {...form.getInputProps('gameTypeAssignmentButton')}
    />
    <Switch
      label={i18n.__('admin_gametype_switch_inbox')}
      {...form.getInputProps('gameTypeSwitchInbox', { type: 'checkbox' })}
    />
    <Switch
      label={i18n.__('admin_gametype_hide_camera')}
      {...form.getInputProps('gameTypeHideCamera', { type: 'checkbox' })}
    />
    <Switch
      label={i18n.__('admin_gametype_noGps_caption')}
      {...form.getInputProps('gameTypeNoGps', { type: 'checkbox' })}
    />
    {form.values.gameTypeNoGps && <OverlayImage gameTypeId={gameType?._id} form={form} />}
  </Section>
));
