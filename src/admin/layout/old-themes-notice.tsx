import { Anchor, List, Modal, Stack, Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import { pathTo } from '#ui/navigation.ts';
import { TrovelUtils } from '#ui/trovel-utils.ts';

/** Whether the notice is closed: until the application loads again, or the menu opens it. */
export const themesRevealClosed = stateKey<boolean>('themesRevealClosed');
const close = () => clientState.set(themesRevealClosed, true);

/** Tells of themes that are still made for the older player interface, as long as a game type uses them. */
export const OldThemesNotice = observer(() => {
  const themes = TrovelUtils.getOldThemes();
  return (
    <Modal
      id="oldThemesWarningModal"
      opened={themes.length > 0 && !clientState.get(themesRevealClosed)}
      onClose={close}
      title={i18n.__('admin_email_warning')}
      closeButtonProps={{ 'aria-label': fixed.close }}
    >
      <Stack gap="sm">
        <Text fw={650}>{i18n.__('old_theme_warning_subheader')}</Text>
        <Text>{i18n.__('old_theme_warning_new_explanation')}</Text>
        <Text>{i18n.__('old_theme_warning_date')}</Text>
        <Text>{i18n.__('old_theme_warning_list')}</Text>
        <List>
          {themes.map(({ _id, name }) => (
            <List.Item key={_id}>
              <Anchor href={pathTo('theme.edit', { _id })} onClick={close}>
                {name}
              </Anchor>
            </List.Item>
          ))}
        </List>
      </Stack>
    </Modal>
  );
});
