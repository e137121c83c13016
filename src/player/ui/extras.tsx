import './extras.css';
import { observer } from 'mobx-react-lite';
import { openableAddress } from '#core/addresses.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { clientState } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { Icon } from '#ui/icon.tsx';
import { type Scenes, ShownScenes } from '#ui/scenes/shown-scenes.tsx';
import { lastKnownLocation } from '../client-state.ts';
import { Button } from './button.tsx';
import { useTheme } from './theme.ts';

interface ExtrasProps {
  linkText?: string;
  linkUrl?: string;
  scenes: Scenes;
}

/** The link and the scenes below the text of an assignment or a message. */
export const Extras = observer(({ linkText, linkUrl, scenes }: ExtrasProps) => {
  const theme = useTheme();
  const address = openableAddress(linkUrl);
  return (
    <>
      {linkText && address && (
        <Button kind="link" onClick={() => phone.openOutside(address)}>
          <span>{linkText}</span>
          <Icon name="outside" />
        </Button>
      )}
      <ShownScenes
        {...scenes}
        theme={theme}
        lastKnown={clientState.get(lastKnownLocation)?.coords}
        unsupported={
          <p className="notSupported" style={themeProvider.secondaryButton(theme)}>
            <Icon name="cube" />
            {i18n.__('player_assignments_ar_not_supported')}
          </p>
        }
      />
    </>
  );
});
