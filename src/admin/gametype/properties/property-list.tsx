/*
 * Lists the properties of a game type from the live collection, each with a head and a panel that
 * holds its editor. The order of the list also yields the places in the ranking: properties with
 * `propertyShowHighscore` are numbered as they come, so moving one can change the numbers of
 * others. Sorting is offered only to users who may write.
 */
import { Badge, Group } from '@mantine/core';
import Trophy from 'lucide-react/icons/trophy';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { Quiet } from '#admin/ui/quiet.tsx';
import { SortablePanels } from '#admin/ui/sortable-panels.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { inOrder } from '#model/content/element-order.ts';
import type { GameType } from '#model/content/game-types.ts';
import { GameTypeProperties, type Property } from '#model/content/properties.ts';
import { changeGameTypePropertySequence } from '#model/content/property-operations.ts';
import { Icons } from '#model/office/icons.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { userHasWritePermission } from '#ui/rights.ts';
import { ListedName } from '../listed-name.tsx';
import { AdminAddProperty } from './property-form.tsx';

/**
 * `highscoreSeq` counts from 1; 0 means that the property has no place in the ranking and gets no
 * badge.
 */
const Head = observer(({ property, highscoreSeq }: { property: Property; highscoreSeq: number }) => {
  // Undefined where no icon record is found, and then the head starts with the name.
  const url = Icons.live.findOne(property.genericProperties.propertyIconId)?.url;
  return (
    <Group gap="xs" wrap="nowrap">
      {url && <img src={url} alt="" width="25" />}
      <ListedName record={property} field="propertyName" />
      {highscoreSeq > 0 && (
        <Badge
          variant="light"
          color="gray"
          leftSection={<Trophy size={12} aria-hidden />}
          title={i18n.__('admin_gametype_properties_highscore_place', { place: highscoreSeq })}
        >
          {highscoreSeq}
        </Badge>
      )}
    </Group>
  );
});

/** The properties of a game type, to be opened one at a time and put in order. */
export const AdminPropertyOverview = observer(({ gameType }: { gameType: GameType }) => {
  // Holds a single id, so opening one property replaces the one that was open.
  const [opened, open] = useState<string>();
  const properties = GameTypeProperties.live.find({ gameTypeId: gameType._id }, inOrder);
  // Filtered from the sorted list, so it keeps both the order and the very same objects. `indexOf`
  // below relies on that, as it compares by identity. Of three properties A, B and C with A and C
  // ranked, A gets 0 + 1 = 1, C gets 1 + 1 = 2, and B, not found, gets -1 + 1 = 0 and no badge.
  const ranked = properties.filter(({ propertyShowHighscore }) => propertyShowHighscore);
  if (!properties.length) {
    return <Quiet>{i18n.__('admin_gametype_properties_none')}</Quiet>;
  }
  return (
    <SortablePanels
      items={properties}
      nameOf={property => fieldTranslateByPriority(property, 'propertyName')}
      head={property => <Head property={property} highscoreSeq={ranked.indexOf(property) + 1} />}
      panel={property => <AdminAddProperty gameType={gameType} property={property} />}
      leadsTo={({ _id }, about) => about === _id}
      opened={opened}
      onOpen={open}
      onSort={userHasWritePermission(gameType) ? changeGameTypePropertySequence : undefined}
    />
  );
});
