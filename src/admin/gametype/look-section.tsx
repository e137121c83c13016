/*
 * Shows the pickers for a game type's icon, its player marker and its theme. The pictures that
 * stand there come from icon records, found by the ids on the stored game type, while new files,
 * the marker size and the theme are kept in the form that the caller passes in. Nothing is saved
 * here: the inputs write to that form alone. The theme list is worked out anew on rendering from
 * the live themes.
 */
import { Select } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { IconPicker } from '#admin/ui/icon-picker.tsx';
import { offeredFor } from '#admin/ui/offered-for.ts';
import { Section } from '#admin/ui/section.tsx';
import { SizePicker } from '#admin/ui/size-picker.tsx';
import { sortedByText } from '#admin/ui/sorted-by-text.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { GameType } from '#model/content/game-types.ts';
import { Icons } from '#model/office/icons.ts';
import { Themes } from '#model/office/themes.ts';
import type { GameTypeForm } from './settings-form.tsx';

/**
 * With no record for the id, the falsy result of the search is passed on, so that a caller can
 * test it or fall back with `??`.
 */
const storedIcon = (id: string | null | undefined) => {
  const icon = Icons.live.findOne(id);
  return icon && { id: icon._id, url: icon.url };
};

/** Themes of the newer player interface, and the one in use whatever it is. */
function themeOptions(gameType: GameType | undefined) {
  const isOffered = offeredFor(gameType);
  const inUse = gameType?.genericProperties.gameTypeTheme;
  // The theme in use passes before the other tests, so a game type that has an older theme still
  // finds it in the list and the select can show its name.
  const themes = Themes.live
    .find()
    .filter(theme => theme._id === inUse || (theme.uiVersion === 'new' && isOffered(theme)));
  // The empty value stands for the standard theme. It is put in front after sorting, so it stays
  // first whatever the others are called.
  return [
    { value: '', label: i18n.__('admin_gametype_theme_standard') },
    ...sortedByText(themes, ({ name }) => name).map(({ _id, name }) => ({ value: _id, label: name })),
  ];
}

interface LookSectionProps {
  gameType: GameType | undefined;
  form: GameTypeForm;
}

/** How a game shows itself: its icon, the players' marker, the theme. */
export const LookSection = observer(({ gameType, form }: LookSectionProps) => {
  // A game type not yet made has no properties to read. The empty object leaves both ids
  // undefined.
  const { gameTypeIconId, gameTypePlayerIconId } = gameType?.genericProperties ?? {};
  const icon = storedIcon(gameTypeIconId);
  // Once the author removes the marker, the stored one must no longer show, so the picker falls
  // back to the standard picture. The icon needs no such case: where one is stored, it is
  // required.
  const marker = form.files.playerIcon === 'REMOVE' ? undefined : storedIcon(gameTypePlayerIconId);
  const { value: size, onChange: setSize } = form.getInputProps('gameTypePlayerIconSize');
  return (
    <Section title={i18n.__('admin_gametype_look_caption')}>
      <IconPicker
        inputId="gameTypeIcon"
        label={i18n.__('admin_gametype_icon')}
        required={!!icon}
        existingIcon={icon}
        {...form.getFileProps('icon')}
      />
      <div>
        <IconPicker
          inputId="gameTypePlayerIcon"
          label={i18n.__('admin_gametype_player_icon')}
          required={false}
          existingIcon={marker ?? { url: '/images/position.png' }}
          size={size}
          {...form.getFileProps('playerIcon')}
        />
        <SizePicker active={size} onChange={setSize} />
      </div>
      <Select
        label={i18n.__('admin_gametype_theme')}
        data={themeOptions(gameType)}
        allowDeselect={false}
        searchable
        {...form.getInputProps('gameTypeTheme')}
      />
    </Section>
  );
});
