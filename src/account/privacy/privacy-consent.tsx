import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { pathTo } from '#ui/navigation.ts';

/** A box to tick in forms that ask for consent to the privacy policy. The form around it reads it. */
export const PrivacyConsent = observer(({ consentGiven = false }: { consentGiven?: boolean }) => {
  const [before, after] = i18n.__('teamcreate_accept_terms', { policy: '\n' }).split('\n');
  return (
    <label>
      {/* biome-ignore lint/a11y/noPositiveTabindex: forms that ask for consent number their fields, and this is the sixth. */}
      <input type="checkbox" name="privacyConsent" required tabIndex={6} defaultChecked={consentGiven} /> {before}
      <a
        href={pathTo('privacy')}
        onClick={event => {
          event.preventDefault();
          phone.openOutside(new URL(pathTo('privacy'), location.origin).href);
        }}
      >
        {i18n.__('privacy')}
      </a>
      {after}
    </label>
  );
});
