import './extras.css';
import { openableAddress } from '#core/addresses.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { Icon } from '#ui/icon.tsx';
import { Button } from './button.tsx';
import { useTheme } from './theme.ts';

interface ExtrasProps {
  linkText?: string;
  linkUrl?: string;
  hasAr: boolean;
}

/** What leads on from the text of an assignment or a message. */
export function Extras({ linkText, linkUrl, hasAr }: ExtrasProps) {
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
      {hasAr && (
        <p className="notSupported" style={themeProvider.secondaryButton(theme)}>
          <Icon name="cube" />
          {i18n.__('player_assignments_ar_not_supported')}
        </p>
      )}
    </>
  );
}
