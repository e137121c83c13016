import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { AddButton } from '#admin/ui/add-button.tsx';
import { FormDialog } from '#admin/ui/kept-dialog.tsx';
import { Page } from '#admin/ui/page.tsx';
import { Quiet } from '#admin/ui/quiet.tsx';
import { Section } from '#admin/ui/section.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { Marked } from '#core/i18n/keys.ts';
import { GameSettings } from '#model/booking/booking.ts';
import { duplicateGameSetting, removeGameSetting } from '#model/booking/booking-operations.ts';
import { clientState } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import { useWork } from '#ui/kit/work.ts';
import { pathTo } from '#ui/navigation.ts';
import { showNotice } from '#ui/notices.ts';
import { AdminGameApiGroupSettingsForm } from './settings-form.tsx';
import { AdminGameSettingsBokun } from './settings-table.tsx';

/** The settings that the form changes; without any it makes new ones. */
const editConfig = stateKey<string | null>('editConfig', { initial: null });

/** The page on which customers choose what bookings at the booking platform become. */
export default observer(function AdminGameTypeApi() {
  const [isOpen, setOpen] = useState(false);
  const { run } = useWork();
  const settings = GameSettings.live.find({ supplier: 'BOKUN' });
  const openId = clientState.get(editConfig);
  useEffect(() => void clientState.set(editConfig, null), []);

  const open = (id: string | null) => {
    clientState.set(editConfig, id);
    setOpen(true);
  };
  const change = (work: Promise<unknown>, message: Marked) =>
    void run(async () => {
      await work;
      showNotice({ kind: 'success', message, options: {} });
    });
  return (
    <Page
      title={i18n.__('admin_gametype_apisettings_title')}
      note={i18n.__('admin_gametype_apisettings_description')}
      back={pathTo('adminMain')}
    >
      <Section
        title={i18n.__('admin_gametype_apisettings_bokun_title')}
        actions={
          <AddButton id="gameApiGroupSettingsButton" onClick={() => open(null)}>
            {i18n.__('admin_gametype_apisettings_create_caption')}
          </AddButton>
        }
      >
        {settings.length ? (
          <AdminGameSettingsBokun
            settings={settings}
            onChangeItem={open}
            onDeleteItem={id => change(removeGameSetting(id), i18n.__('admin_gametype_apisettings_config_deleted'))}
            onDuplicateItem={id =>
              change(duplicateGameSetting(id), i18n.__('admin_gametype_apisettings_config_duplicated'))
            }
          />
        ) : (
          <Quiet>{i18n.__('admin_gametype_apisettings_none')}</Quiet>
        )}
      </Section>
      <FormDialog
        title={i18n.__(openId ? 'admin_gametype_apisettings_title' : 'admin_gametype_apisettings_create_caption')}
        isOpen={isOpen}
        close={() => setOpen(false)}
        about={`${openId}`}
      >
        {finish => (
          <AdminGameApiGroupSettingsForm setting={settings.find(({ _id }) => _id === openId)} onSaved={finish} />
        )}
      </FormDialog>
    </Page>
  );
});
