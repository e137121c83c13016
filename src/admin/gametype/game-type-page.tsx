/*
 * Brings a game type's settings, triggers with their actions, and properties together in three
 * tabs. The id in the address decides what is edited: with one, the record is read from the live
 * store and its parts are subscribed to; without one, the page is for a new game type, and nothing
 * can be added to it until it is saved. The trigger in `activeEvent`, which is shared client
 * state, decides to which trigger a new action belongs. Marks on the tabs compare the names of
 * unsaved drafts with this game type to show where changes wait.
 */
import { published } from '#model/published.ts';
import './game-type-page.css';
import { Loader, Tabs } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { Columns, Page } from '#admin/ui/page.tsx';
import { shownPartition } from '#admin/ui/shown-partition.ts';
import { UnsavedMark } from '#admin/ui/unsaved.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { GameTypes } from '#model/content/game-types.ts';
import { GameTypeProperties } from '#model/content/properties.ts';
import { GameTypeEvents } from '#model/content/triggers.ts';
import { clientState } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { currentPage, goTo, pathTo } from '#ui/navigation.ts';
import { userHasWritePermission } from '#ui/rights.ts';
import { AdminAddAction } from '../actions/action-form.tsx';
import { AdminActionOverview } from '../actions/action-list.tsx';
import { newActionOf } from '../actions/editing-level.ts';
import { activeEvent, newElement } from './editor-state.ts';
import { ElementSection } from './element-section.tsx';
import { AdminAddProperty } from './properties/property-form.tsx';
import { AdminPropertyOverview } from './properties/property-list.tsx';
import { PushNotice } from './push-notice.tsx';
import { SettingsForm } from './settings-form.tsx';
import { useEditing } from './start-editing.ts';
import { triggerOfDraft } from './triggers/save-trigger.ts';
import { AdminAddEvent } from './triggers/trigger-form.tsx';
import { AdminEventOverview } from './triggers/trigger-list.tsx';

/** With the triggers comes the whole game type: lists have but few of its fields. */
const partsOf = (gameTypeId: string) => {
  // Within this function these names mean the publications to subscribe to, and hide the
  // collections of the same name that are imported above.
  const { GameTypeProperties, GameTypeEvents, GameTypeEventActions } = published;
  const partition = shownPartition();
  // One subscription for each kind of part, all for the same game type and partition.
  return [GameTypeProperties, GameTypeEvents, GameTypeEventActions].map(parts => parts({ gameTypeId, partition }));
};

/**
 * Does without an id for a new game type, so `gameType` may be undefined all the way down: lists
 * and forms that need a record are left out then.
 */
const Editor = observer(({ gameTypeId }: { gameTypeId: string | undefined }) => {
  const gameType = GameTypes.live.findOne(gameTypeId);
  // Without an id nothing is missing: that is a new game type. With one, the record counts as
  // missing whenever the live store lacks it, so also when it is deleted while the page is open.
  const isMissing = !!gameTypeId && !gameType;
  // Until this is true the settings wait behind a loader, as a form filled from a record with few
  // fields would show the others as empty.
  const isWhole = useSubscriptions(gameTypeId ? partsOf(gameTypeId) : []);
  useEditing(gameType);
  // Leaving the page is a side effect and so has to wait until after the render; the loader below
  // bridges the time.
  useEffect(() => {
    if (isMissing) goTo('adminMain');
  }, [isMissing]);
  // Has to stay below the hooks: React needs the same ones in the same order at each render.
  if (isMissing) return <Loader />;

  // Rights are asked of an existing record only; a new game type is never read-only here.
  const isReadOnly = !!gameType && !userHasWritePermission(gameType);
  // Why nothing can be added, the first reason that applies: not saved yet, with the text that the
  // caller gives for it, or no right to write. Undefined means that nothing stands in the way and
  // enables the button.
  const obstacle = (beforeSaving: string) => {
    if (!gameType) return beforeSaving;
    return isReadOnly ? i18n.__('admin_nav_read_only') : undefined;
  };
  // The id in the client state may outlive its trigger, so the record itself is looked up. Without
  // it, new actions are blocked and the author is told to select a trigger.
  const hasOpenTrigger = !!GameTypeEvents.live.findOne(clientState.get(activeEvent));
  return (
    <Page
      title={gameType ? fieldTranslateByPriority(gameType, 'gameTypeName') : i18n.__('admin_nav_applications_new')}
      note={isReadOnly && i18n.__('admin_nav_read_only')}
      back={pathTo('adminMain')}
    >
      {gameType && <PushNotice gameType={gameType} />}
      <Tabs defaultValue="settings">
        <Tabs.List mb="md" className="gametype-tabs">
          <Tabs.Tab value="settings">
            {i18n.__('admin_settings_caption')}
            <UnsavedMark leadsTo={about => about === (gameTypeId ?? 'new game type')} />
          </Tabs.Tab>
          <Tabs.Tab value="triggers">
            {i18n.__('admin_gametype_triggers_caption')}
            <UnsavedMark
              leadsTo={about =>
                about === newElement('trigger', gameTypeId) || triggerOfDraft(about)?.gameTypeId === (gameTypeId ?? '')
              }
            />
          </Tabs.Tab>
          <Tabs.Tab value="properties">
            {i18n.__('admin_gametype_properties_caption')}
            <UnsavedMark
              leadsTo={about =>
                about === newElement('property', gameTypeId) ||
                GameTypeProperties.live.findOne(about)?.gameTypeId === (gameTypeId ?? '')
              }
            />
          </Tabs.Tab>
        </Tabs.List>
        <Tabs.Panel value="settings">
          {isWhole ? <SettingsForm gameType={gameType} isReadOnly={isReadOnly} /> : <Loader />}
        </Tabs.Panel>
        <Tabs.Panel value="triggers">
          <Columns>
            <ElementSection
              title={i18n.__('admin_gametype_triggers_caption')}
              newLabel={i18n.__('admin_gametype_triggers_caption_new')}
              obstacle={obstacle(i18n.__('admin_gametype_triggers_error_save'))}
              draft={newElement('trigger', gameTypeId)}
              form={finish => gameType && <AdminAddEvent gameType={gameType} close={finish} />}
            >
              {gameType && <AdminEventOverview gameType={gameType} />}
            </ElementSection>
            <div className="gametype-actions">
              <ElementSection
                title={i18n.__('admin_gametype_actions_caption')}
                newLabel={i18n.__('admin_gametype_actions_caption_new')}
                obstacle={
                  hasOpenTrigger
                    ? obstacle(i18n.__('admin_gametype_actions_error_select'))
                    : i18n.__('admin_gametype_actions_error_select')
                }
                draft={newActionOf(clientState.get(activeEvent) ?? '')}
                form={finish => <AdminAddAction close={finish} />}
                about={clientState.get(activeEvent)}
              >
                {gameType && <AdminActionOverview gameType={gameType} />}
              </ElementSection>
            </div>
          </Columns>
        </Tabs.Panel>
        <Tabs.Panel value="properties">
          <ElementSection
            title={i18n.__('admin_gametype_properties_caption')}
            newLabel={i18n.__('admin_gametype_properties_caption_new')}
            obstacle={obstacle(i18n.__('admin_gametype_properties_error_save'))}
            draft={newElement('property', gameTypeId)}
            form={finish => gameType && <AdminAddProperty gameType={gameType} close={finish} />}
          >
            {gameType && <AdminPropertyOverview gameType={gameType} />}
          </ElementSection>
        </Tabs.Panel>
      </Tabs>
    </Page>
  );
});

/** The page on which a game type is made and changed, with all that belongs to it. */
export default observer(function AdminCreateEdit() {
  // The id is absent on the page for a new game type.
  const { _id } = currentPage().params;
  // The key makes React build a new editor for another id, so that an open dialog or a chosen tab
  // doesn't pass from one game type to the next. A new game type has the key ''.
  return <Editor key={_id ?? ''} gameTypeId={_id} />;
});
