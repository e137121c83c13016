import './support-info.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { Icon } from '#ui/icon.tsx';
import { inform } from '../ui/dialogs.tsx';
import { useTheme } from '../ui/theme.ts';

const texts = {
  main: { label: 'main_device', title: 'you_are_main', text: 'main_device_info' },
  support: { label: 'support_device', title: 'you_are_support', text: 'support_device_info' },
} as const;

/** Tells whether this phone leads its team, and on a tap what that means. */
export const SupportInfo = observer(({ main }: { main: boolean }) => {
  const { label, title, text } = texts[main ? 'main' : 'support'];
  return (
    <button type="button" className="supportInfo" onClick={() => inform(i18n.__(title), i18n.__(text))}>
      <span style={themeProvider.mapButton(useTheme())}>
        <span>{i18n.__(label)}</span> <Icon name="info" />
      </span>
    </button>
  );
});
