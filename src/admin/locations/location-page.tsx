import { published } from '#model/published.ts';
import './location-page.css';
import { ActionIcon, Button, Group } from '@mantine/core';
import ArrowLeft from 'lucide-react/icons/arrow-left';
import Crosshair from 'lucide-react/icons/crosshair';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { KeptDialog } from '#admin/ui/kept-dialog.tsx';
import { Lines } from '#admin/ui/lines.tsx';
import { MapPage } from '#admin/ui/map-page.tsx';
import { Section } from '#admin/ui/section.tsx';
import { shownPartition } from '#admin/ui/shown-partition.ts';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { intersectionObjects } from '#core/values.ts';
import { updateGameCenterLatLng } from '#model/places/copied-triggers.ts';
import { Groups } from '#model/places/groups.ts';
import { Games, type Location } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { dataLoaded, editingLang } from '#ui/client-state.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { currentPage, goTo, pathTo } from '#ui/navigation.ts';
import { gameEditModeForGroup } from '../actions/editing-level.ts';
import { activeEvent, selectedLangs } from '../gametype/editor-state.ts';
import { triggerName } from '../gametype/trigger-signs.tsx';
import { AdminGameGroupsOverview } from '../groups/groups-list.tsx';
import { currentPos, leftTarget } from '../map/current-pos.ts';
import { TargetLine } from '../map/target-line.tsx';
import { changeEdited, editedLanguages, editedTriggers, openTrigger } from './edited-game.ts';
import { groupCaption } from './game-day.ts';
import { GameMap } from './game-map.tsx';
import { LocationForm } from './location-form.tsx';
import { AdminGameEditActions } from './trigger-actions.tsx';
import { TriggerRow } from './trigger-row.tsx';

/** The triggers of the edited game, to be put on the map. */
const TriggerList = observer(({ location, openActions }: { location: Location; openActions(): void }) => {
  const group = Groups.live.findOne(clientState.get(gameEditModeForGroup));
  const made = { 'game._id': location._id, archived: { not: true }, lobbyGroup: { not: true } } as const;
  const hasGroups = Groups.live.findOne(made) !== undefined;
  const help = [i18n.__('admin_rollout_target_help'), hasGroups && i18n.__('admin_rollout_groups_keep_places')];
  const moveCentre = () => {
    const target = clientState.get(currentPos);
    if (target) changeEdited((targetId, ofGroup) => updateGameCenterLatLng(targetId, target, ofGroup));
  };
  const edit = (triggerId: string) => {
    clientState.set(activeEvent, triggerId);
    openActions();
  };
  return (
    <Section
      level={1}
      title={
        <Group gap={4} wrap="nowrap">
          <ActionIcon component="a" ml={-8} href={pathTo('adminMain')} aria-label={i18n.__('back_linktext')}>
            <ArrowLeft size={20} aria-hidden />
          </ActionIcon>
          {fieldTranslateByPriority(location, 'gameName')}
        </Group>
      }
      note={group ? groupCaption(group) : help.filter(Boolean).join(' ')}
    >
      <Group justify="space-between" gap={4}>
        <TargetLine />
        <Button
          variant="subtle"
          size="compact-xs"
          leftSection={<Crosshair size={14} aria-hidden />}
          onClick={moveCentre}
        >
          {i18n.__('admin_rollout_set_center')}
        </Button>
      </Group>
      <Lines>
        {editedTriggers().map(trigger => (
          <TriggerRow key={trigger._id} trigger={trigger} onEdit={() => edit(trigger._id)} />
        ))}
      </Lines>
    </Section>
  );
});

/** The editors write in the languages of the Location or group whose game is edited. */
function useEditedLanguages(): void {
  const languages = editedLanguages();
  useEffect(() => {
    if (!languages.length) return;
    clientState.set(selectedLangs, intersectionObjects(globals.AVAILABLE_LANGUAGES, languages));
    if (!languages.includes(clientState.get(editingLang) ?? '')) clientState.set(editingLang, languages[0]);
  }, [languages]);
}

const Editor = observer(({ location }: { location: Location }) => {
  const [isOpen, setOpen] = useState(false);
  const openActions = () => setOpen(true);
  const editsGroup = !!clientState.get(gameEditModeForGroup);
  const trigger = openTrigger();
  useEditedLanguages();
  return (
    <>
      <MapPage
        map={<GameMap openActions={openActions} />}
        left={
          <>
            <TriggerList location={location} openActions={openActions} />
            {/* A group has a form of its own; texts that were typed here stay. */}
            <div hidden={editsGroup}>
              <LocationForm location={location} />
            </div>
          </>
        }
      >
        <AdminGameGroupsOverview location={location} />
      </MapPage>
      <KeptDialog
        title={trigger && `${i18n.__('admin_rollout_edit_actions')}: ${triggerName(trigger)}`}
        isOpen={isOpen}
        close={() => setOpen(false)}
        size="lg"
      >
        <AdminGameEditActions location={location} />
      </KeptDialog>
    </>
  );
});

/**
 * Sets the map's target when a Location opens: where it was when this one was left, or to its centre after another one. Tells
 * when the map can show.
 */
function useOwnTarget(locationId: string, isHere: boolean): boolean {
  const [isSet, setSet] = useState(false);
  useEffect(() => {
    if (!isHere) return;
    const left = clientState.get(leftTarget);
    const target = left?.locationId === locationId ? left.target : Games.live.findOne(locationId)?.gameCenterLatLng;
    if (target) clientState.set(currentPos, target);
    setSet(true);
    return () => clientState.set(leftTarget, { locationId, target: clientState.get(currentPos) });
  }, [locationId, isHere]);
  return isSet;
}

const LocationPage = observer(({ locationId }: { locationId: string }) => {
  const [isBegun, setBegun] = useState(false);
  const location = Games.live.findOne(locationId);
  const groupId = clientState.get(gameEditModeForGroup) ?? null;
  const partition = shownPartition();
  useSubscriptions(isBegun ? [published.Groups({ locationId, groupId, partition })] : []);
  useEffect(() => {
    clientState.set(gameEditModeForGroup, undefined);
    clientState.set(activeEvent, undefined);
    setBegun(true);
  }, []);
  // It was removed, or the staff chose another customer.
  const isMissing = isBegun && !location && !!clientState.get(dataLoaded);
  useEffect(() => {
    if (isMissing) goTo('adminMain');
  }, [isMissing]);
  // The list that showed it before has but few of its fields.
  const whole = location?.events ? location : undefined;
  const isTargeted = useOwnTarget(locationId, !!whole);
  return isBegun && isTargeted && whole ? <Editor location={whole} /> : null;
});

/** The page on which a placed game is looked after: the Location itself, or the copy of one of its groups. */
export default observer(function AdminGameEdit() {
  const { _id = '' } = currentPage().params;
  return <LocationPage key={_id} locationId={_id} />;
});
