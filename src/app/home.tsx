import '#core/styles/primary-button.css';
import { observer } from 'mobx-react-lite';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { theme } from '#ui/current-theme.ts';
import { pathTo } from '#ui/navigation.ts';
import { StatusMessage } from './status-message.tsx';

/** The start page, which leads to the players' sign-in and to the office's. */
export default observer(function Home() {
  const look = theme()?.newTheme;
  return (
    <StatusMessage caption={fixed.home} theme={look}>
      <a className="primaryButton" style={themeProvider.primaryButton(look)} href={pathTo('login')}>
        {fixed.playerLogin}
      </a>
      <a className="primaryButton" style={themeProvider.tertiaryButton(look)} href={pathTo('adminLogin')}>
        {fixed.adminLogin}
      </a>
    </StatusMessage>
  );
});
