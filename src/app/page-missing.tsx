/*
 * Shows a status message with one way on, a link to the home route, in the look of the current
 * theme.
 */
import '#core/styles/primary-button.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { theme } from '#ui/current-theme.ts';
import { pathTo } from '#ui/navigation.ts';
import { StatusMessage } from './status-message.tsx';

/** The page for an address that leads nowhere. */
export const PageMissing = observer(() => {
  // Undefined without a theme, or with one that has no newTheme; message and button are then both
  // drawn with that.
  const look = theme()?.newTheme;
  return (
    <StatusMessage caption={i18n.__('page_missing_caption')} text={i18n.__('page_missing_text')} theme={look}>
      <a className="primaryButton" style={themeProvider.primaryButton(look)} href={pathTo('home')}>
        {i18n.__('page_start_linktext')}
      </a>
    </StatusMessage>
  );
});
