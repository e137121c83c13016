import { observer } from 'mobx-react-lite';
import { openableAddress } from '#core/addresses.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { getMobileOperatingSystem } from '#core/operating-system.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { useEditionSetting } from '#ui/edition-setting.ts';
import { Icon, type IconName } from '#ui/icon.tsx';
import { Button } from './button.tsx';
import { inform } from './dialogs.tsx';

interface Store {
  key: string;
  icon: IconName;
  name: string;
}

const stores: Record<'iOS' | 'Android', Store> = {
  iOS: { key: 'apple', icon: 'appStore', name: 'Apple iOS' },
  Android: { key: 'google', icon: 'googlePlay', name: 'Android' },
};

/** Leads from a browser to the phone app, where there is one. */
export const AppStoreLink = observer(() => {
  const addresses = useEditionSetting('appStore');
  if (phone.isApp) return null;
  const addressIn = ({ key }: Store) => {
    const address = isRecord(addresses) ? addresses[key] : undefined;
    return typeof address === 'string' ? openableAddress(address) : undefined;
  };

  const system = getMobileOperatingSystem();
  if (system) {
    const address = addressIn(stores[system]);
    if (!address) return null;
    return (
      <Button kind="secondary" icon={stores[system].icon} className="appStore" onClick={() => location.assign(address)}>
        {fixed.downloadApp}
      </Button>
    );
  }
  if (!Object.values(stores).some(addressIn)) return null;
  const linkTo = (store: Store) => (
    <a href={addressIn(store)} target="_blank" rel="noopener">
      <Icon name={store.icon} /> {store.name}
    </a>
  );
  const offerBoth = () =>
    inform(
      fixed.downloadAppTitle,
      <p>
        {fixed.downloadAppFor} {linkTo(stores.iOS)} {fixed.or} {linkTo(stores.Android)}
      </p>,
    );
  return (
    <Button kind="secondary" className="appStore" onClick={offerBoth}>
      {fixed.downloadTheApp}
    </Button>
  );
});
