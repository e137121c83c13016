/*
 * Draws a table with one row for each booking setting it is given, and passes the row's id to one
 * of three callbacks when a button is pressed. It keeps no state of its own: what is edited,
 * copied or deleted is up to the parent. The names of the game type and the Location aren't part
 * of a setting, so they are looked up by id while a row is drawn. Each row also gets the whole
 * list, so that it can say whether another setting competes for the same rate.
 */
import './settings-table.css';
import { Group, Table } from '@mantine/core';
import Check from 'lucide-react/icons/check';
import Copy from 'lucide-react/icons/copy';
import Pencil from 'lucide-react/icons/pencil';
import Trash from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import { isSure } from '#admin/ui/is-sure.ts';
import { Quiet } from '#admin/ui/quiet.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { type Texts, translatePrioritized } from '#core/languages.ts';
import { type GameSetting, rivalsOf } from '#model/booking/booking.ts';
import { GameTypes } from '#model/content/game-types.ts';
import { Games } from '#model/places/locations.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';

/** A name in Dutch or any other language; dots as long as there is none. */
const nameIn = (texts: Texts | undefined): string => (texts ? texts.nl || translatePrioritized(texts) : '...');

/** Says which of several settings for one rate counts, beside each of them. */
const RivalNote = observer(({ settings, id }: { settings: readonly GameSetting[]; id: string }) => {
  // The list is read as one that includes the setting itself: a single entry means that there is
  // no competition and nothing to say.
  const rivals = rivalsOf(settings, id);
  if (rivals.length < 2) return null;
  // This relies on rivalsOf putting the setting that counts first. With three rivals, the row of
  // the first gets the 'eldest' text and the other two get 'unused'.
  const isEldest = rivals[0]?._id === id;
  return <Quiet>{i18n.__(`admin_gametype_apisettings_${isEldest ? 'eldest' : 'unused'}`)}</Quiet>;
});

interface AdminGameSettingsBokunProps {
  /**
   * Shown in the order in which they come; nothing is sorted here.
   */
  settings: readonly GameSetting[];
  /** Each gets the setting's id. */
  onChangeItem(id: string): void;
  onDuplicateItem(id: string): void;
  /**
   * Called only after the user has confirmed, so the parent need not ask again.
   */
  onDeleteItem(id: string): void;
}

/** The settings for bookings, one row for each rate. */
export const AdminGameSettingsBokun = observer((props: AdminGameSettingsBokunProps) => {
  const { settings, onChangeItem, onDuplicateItem, onDeleteItem } = props;
  // Of the three actions only this one waits for an answer; editing and duplicating go straight to
  // the parent.
  const remove = async (id: string) => {
    if (await isSure(i18n.__('admin_gametype_apisettings_delete_confirm'))) onDeleteItem(id);
  };
  // A game type or Location that can't be found leaves dots in its cell, but the row keeps
  // working, since its buttons need nothing but the setting's _id.
  return (
    <Table className="booked-settings" verticalSpacing="xs">
      <Table.Thead>
        <Table.Tr>
          <Table.Th>{i18n.__('admin_gametype_properties_propertyfor_game')}</Table.Th>
          <Table.Th>{i18n.__('admin_stats_table_location')}</Table.Th>
          <Table.Th>{i18n.__('admin_gametype_apisettings_experience')}</Table.Th>
          <Table.Th>{i18n.__('admin_gametype_apisettings_experience_rate')}</Table.Th>
          <Table.Th>{i18n.__('admin_gametype_apisettings_duplicate')}</Table.Th>
          <Table.Th />
        </Table.Tr>
      </Table.Thead>
      <Table.Tbody>
        {settings.map(({ _id, gameTypeId, gameId, experienceName, experienceRateName, isDuplicate }) => (
          <Table.Tr key={_id}>
            <Table.Td>{nameIn(GameTypes.live.findOne(gameTypeId)?.gameTypeName)}</Table.Td>
            <Table.Td>{nameIn(Games.live.findOne(gameId)?.gameName)}</Table.Td>
            <Table.Td>{experienceName}</Table.Td>
            <Table.Td>
              {experienceRateName}
              <RivalNote settings={settings} id={_id} />
            </Table.Td>
            <Table.Td>{isDuplicate && <Check size={18} aria-label={i18n.__('admin_yes')} />}</Table.Td>
            <Table.Td>
              <Group gap={2} wrap="nowrap" justify="flex-end">
                <SignButton
                  label={i18n.__('admin_gametype_caption_edit')}
                  sign={Pencil}
                  onClick={() => onChangeItem(_id)}
                />
                <SignButton
                  label={i18n.__('admin_duplicate_button')}
                  sign={Copy}
                  onClick={() => onDuplicateItem(_id)}
                />
                <SignButton
                  label={i18n.__('admin_delete_button')}
                  sign={Trash}
                  color="red"
                  onClick={() => remove(_id)}
                />
              </Group>
            </Table.Td>
          </Table.Tr>
        ))}
      </Table.Tbody>
    </Table>
  );
});
