import '@mantine/core/styles.layer.css';
import './kit.css';
import { Alert, Drawer, MantineProvider, Modal, mergeThemeOverrides, PasswordInput, Select } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useMemo } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { Dialogs } from './dialogs.tsx';
import { look, readableGreys } from './look.ts';

/** The texts of the kit's own parts. */
const words = (close: string, nothingFoundMessage: string, showPassword: string) => ({
  components: {
    Alert: Alert.extend({ defaultProps: { closeButtonLabel: close } }),
    Drawer: Drawer.extend({ defaultProps: { closeButtonProps: { 'aria-label': close } } }),
    Modal: Modal.extend({ defaultProps: { closeButtonProps: { 'aria-label': close } } }),
    PasswordInput: PasswordInput.extend({
      defaultProps: { visibilityToggleButtonProps: { 'aria-label': showPassword } },
    }),
    Select: Select.extend({ defaultProps: { nothingFoundMessage } }),
  },
});

/** Gives the office and the console their look and their dialogs. */
export const Kit = observer(({ children }: { children: ReactNode }) => {
  const [close, nothingFound, showPassword] = [i18n.__('close'), i18n.__('nothing_found'), i18n.__('password_show')];
  const theme = useMemo(
    () => mergeThemeOverrides(look, words(close, nothingFound, showPassword)),
    [close, nothingFound, showPassword],
  );
  return (
    <MantineProvider theme={theme} cssVariablesResolver={readableGreys}>
      {children}
      <Dialogs />
    </MantineProvider>
  );
});
