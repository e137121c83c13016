import './groups-list.css';
import { Button, Checkbox, Group } from '@mantine/core';
import Wrench from 'lucide-react/icons/wrench';
import { observer } from 'mobx-react-lite';
import { useCallback, useEffect, useState } from 'react';
import { AddButton } from '#admin/ui/add-button.tsx';
import { FormDialog } from '#admin/ui/kept-dialog.tsx';
import { Lines } from '#admin/ui/lines.tsx';
import { Section } from '#admin/ui/section.tsx';
import { shownPartition } from '#admin/ui/shown-partition.ts';
import { UnsavedMark } from '#admin/ui/unsaved.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { Groups, type Group as PlayedGroup, visitorsLast } from '#model/places/groups.ts';
import type { Location } from '#model/places/locations.ts';
import { published } from '#model/published.ts';
import { clientState } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { LongList } from '#ui/long-list.tsx';
import { isRoot } from '#ui/rights.ts';
import { gameEditModeForGroup } from '../actions/editing-level.ts';
import { groupCaption } from '../locations/game-day.ts';
import { editGroup, groupCreateBatchMode } from './editing.ts';
import { AdminGameCreateEditGroup } from './group-form.tsx';
import { GroupRow } from './group-row.tsx';

interface GroupDialogProps {
  location: Location;
  isOpen: boolean;
  close(): void;
}

const GroupDialog = observer(({ location, isOpen, close }: GroupDialogProps) => {
  const groupId = clientState.get(editGroup);
  const group = Groups.live.findOne(groupId);
  // The list goes without the group's game, of which the form shows the description.
  useSubscriptions(
    isOpen && groupId ? [published.Groups({ locationId: location._id, groupId, partition: shownPartition() })] : [],
  );
  const isBatch = !groupId && clientState.get(groupCreateBatchMode);
  const begin = isBatch ? 'admin_rollout_group_create_batch' : 'admin_rollout_group_create_caption';
  return (
    <FormDialog
      title={group ? groupCaption(group) : i18n.__(begin)}
      isOpen={isOpen}
      close={close}
      about={`${groupId} ${isBatch}`}
    >
      {finish =>
        (group || !groupId) && (
          <AdminGameCreateEditGroup location={location} group={group} isBatch={isBatch} onSaved={finish} />
        )
      }
    </FormDialog>
  );
});

/** The row of the Location itself. The row whose game the page edits is marked: this one, or that of a group. */
const LocationRow = observer(() => {
  const isEdited = !clientState.get(gameEditModeForGroup);
  const caption = i18n.__('admin_rollout_groups_edit_for_location_caption');
  return (
    <li className={isEdited ? 'active' : undefined} aria-current={isEdited}>
      <span title={i18n.__('admin_rollout_groups_edit_for_location_help')}>{caption}</span>
      <SignButton
        label={caption}
        sign={Wrench}
        size="md"
        onClick={() => clientState.set(gameEditModeForGroup, undefined)}
      />
    </li>
  );
});

/** Groups by day, then by name; those of a batch by their numbers. */
const byDay = (a: PlayedGroup, b: PlayedGroup) =>
  visitorsLast(a, b) ||
  a.groupGameDate - b.groupGameDate ||
  a.groupName.localeCompare(b.groupName, undefined, { numeric: true });

/** The groups of a Location, past and to come. */
export const AdminGameGroupsOverview = observer(({ location }: { location: Location }) => {
  const [showArchived, setShowArchived] = useState(true);
  const [isOpen, setOpen] = useState(false);
  const editedGroup = clientState.get(gameEditModeForGroup);
  const groups = [...Groups.live.find({ 'game._id': location._id })].sort(byDay);
  const numArchived = groups.filter(({ archived }) => archived).length;
  useEffect(() => void clientState.set(editGroup, null), []);

  const open = useCallback((groupId: string | null, isBatch = false) => {
    clientState.set(editGroup, groupId);
    clientState.set(groupCreateBatchMode, isBatch);
    setOpen(true);
  }, []);
  return (
    <Section
      title={i18n.__('admin_rollout_groups_caption')}
      actions={
        <Group gap="xs">
          {isRoot() && (
            <Button size="xs" variant="default" onClick={() => open(null, true)}>
              {i18n.__('admin_rollout_group_create_batch')}
            </Button>
          )}
          <UnsavedMark leadsTo={about => about === `new group ${location._id}`} />
          <AddButton onClick={() => open(null)}>{i18n.__('admin_rollout_group_create_caption')}</AddButton>
        </Group>
      }
    >
      <Checkbox
        label={i18n.__('admin_rollout_groups_show_archived', { numArchived })}
        checked={showArchived}
        onChange={({ currentTarget }) => setShowArchived(currentTarget.checked)}
      />
      <div className="groups-list">
        <Lines>
          <LocationRow />
          <LongList
            records={groups.filter(({ archived }) => showArchived || !archived)}
            of="list"
            rowHeight={68}
            textOf={group => groupCaption(group as PlayedGroup)}
          >
            {group => <GroupRow group={group as PlayedGroup} isEdited={group._id === editedGroup} open={open} />}
          </LongList>
        </Lines>
      </div>
      <GroupDialog location={location} isOpen={isOpen} close={() => setOpen(false)} />
    </Section>
  );
});
