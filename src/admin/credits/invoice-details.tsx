import {
  Button,
  Group,
  Modal,
  type OptionsFilter,
  SegmentedControl,
  Select,
  SimpleGrid,
  Stack,
  Text,
  TextInput,
} from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useMemo, useRef, useState } from 'react';
import { COUNTRY_CODES } from '#core/countries.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { type LineItem, priceOf } from '#model/office/credit-packages.ts';
import { unprintedLetters } from '#model/office/printed-letters.ts';
import { createSession, registerInvoiceDetails } from '#model/office/purchase-operations.ts';
import { type InvoiceDetails, isComplete, missingDetails } from '#model/office/purchases.ts';
import { vatFor } from '#model/office/tax.ts';
import { isValidTaxId } from '#model/office/tax-ids.ts';
import { pageClient } from '#platform/client/page.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { showDuring, tell } from '#ui/kit/dialogs.tsx';
import { goToCheckout } from './checkout.ts';
import { inEuros } from './euros.ts';

type TextField = Exclude<keyof InvoiceDetails, 'business' | 'taxValid' | 'country' | 'taxId'>;

const fields: readonly { name: TextField; label: TextKey; autoComplete: string }[] = [
  { name: 'firstName', label: 'register_first', autoComplete: 'given-name' },
  { name: 'lastName', label: 'register_last', autoComplete: 'family-name' },
  { name: 'line1', label: 'admin_credits_line1', autoComplete: 'address-line1' },
  { name: 'line2', label: 'admin_credits_line2', autoComplete: 'address-line2' },
  { name: 'postalCode', label: 'admin_credits_postal_code', autoComplete: 'postal-code' },
  { name: 'city', label: 'admin_credits_city', autoComplete: 'address-level2' },
  { name: 'state', label: 'admin_credits_state', autoComplete: 'address-level1' },
];

/** All countries by their names in the reader's language. */
function useCountries() {
  const language = i18n.getLanguage() ?? 'en';
  return useMemo(() => {
    const names = new Intl.DisplayNames([language], { type: 'region' });
    return COUNTRY_CODES.map(value => ({ value, label: names.of(value) ?? value })).sort((a, b) =>
      a.label.localeCompare(b.label, language),
    );
  }, [language]);
}

/** What begins with the typed letters stands first: "neth" means the Netherlands. */
const beginningFirst: OptionsFilter = ({ options, search }) => {
  const typed = search.trim().toLowerCase();
  const placeIn = (option: object) => ('label' in option ? String(option.label).toLowerCase().indexOf(typed) : -1);
  return options
    .filter(option => placeIn(option) >= 0)
    .toSorted((a, b) => Number(placeIn(a) > 0) - Number(placeIn(b) > 0));
};

/** Stores the details and goes to the checkout. A failure is told, and nothing is lost. */
async function pay(details: InvoiceDetails, basket: readonly LineItem[]): Promise<void> {
  const text = i18n.__('admin_credits_pleasewait');
  const fail = (title: string) => tell({ kind: 'error', title, text: i18n.__('admin_credits_stripe_caption') });
  try {
    await showDuring({ title: i18n.__('admin_credits_save_details'), text }, registerInvoiceDetails(details));
  } catch (error) {
    console.warn(error);
    return fail(i18n.__('admin_credits_moneybird_error'));
  }
  const leave = async () => {
    const left = new Promise(resolve => addEventListener('pagehide', resolve, { once: true }));
    await goToCheckout(await createSession([...basket], pageClient().userId ?? ''));
    await left;
  };
  try {
    await showDuring({ title: i18n.__('admin_credits_redirect'), text }, leave());
  } catch (error) {
    console.warn(error);
    await fail(i18n.__('admin_credits_stripe_error'));
  }
}

interface InvoiceDetailsProps {
  basket: readonly LineItem[];
  details: InvoiceDetails;
  onChange(details: InvoiceDetails): void;
  isOpen: boolean;
  close(): void;
}

const Price = observer(({ basket, details }: Pick<InvoiceDetailsProps, 'basket' | 'details'>) => {
  const { seller } = publicSettings();
  if (!seller || !details.country) return null;
  const vat = vatFor(details, seller);
  const total = inEuros(priceOf(basket, vat).total / 100);
  return <Text fw={650}>{i18n.__('admin_credits_with_vat', { percent: vat.percent, total })}</Text>;
});

/** The customer's details for the invoice. */
export const InvoiceDetailsModal = observer((props: InvoiceDetailsProps) => {
  const { basket, details, onChange, isOpen, close } = props;
  const { business, country, taxId, taxValid } = details;
  const countries = useCountries();
  const form = useRef<HTMLFormElement>(null);
  const [hasTried, setTried] = useState(false);
  const missing = hasTried ? missingDetails(details) : [];
  const errorOf = (name: keyof InvoiceDetails) => missing.includes(name) && i18n.__('register_name_warning');
  const unprinted = unprintedLetters(details);
  const checkTaxId = (typed: string, where = country) =>
    onChange({ ...details, country: where, taxId: typed, taxValid: isValidTaxId(typed, where) });

  const buyCredits = (event: FormEvent) => {
    event.preventDefault();
    setTried(true);
    if (isComplete(details)) return void pay(details, basket);
    requestAnimationFrame(() => form.current?.querySelector<HTMLElement>('[aria-invalid=true]')?.focus());
  };
  const field = (name: TextField, label: string, autoComplete: string) => (
    <TextInput
      key={name}
      label={label}
      autoComplete={autoComplete}
      withAsterisk={name !== 'line2' && name !== 'state'}
      error={errorOf(name)}
      value={details[name] ?? ''}
      onChange={({ currentTarget }) => onChange({ ...details, [name]: currentTarget.value })}
    />
  );
  return (
    <Modal
      id="invoiceDetailsModal"
      opened={isOpen}
      onClose={close}
      title={i18n.__('admin_credits_details_caption')}
      size="lg"
    >
      <form ref={form} onSubmit={buyCredits} noValidate>
        <Stack>
          <SegmentedControl
            value={business ? 'business' : 'private'}
            onChange={kind => onChange({ ...details, business: kind === 'business' })}
            data={[
              { value: 'business', label: i18n.__('admin_credits_business') },
              { value: 'private', label: i18n.__('admin_credits_private') },
            ]}
          />
          {business && field('name', i18n.__('admin_credits_company'), 'organization')}
          <SimpleGrid cols={{ base: 1, xs: 2 }} spacing="sm">
            {fields.map(({ name, label, autoComplete }) => field(name, i18n.__(label), autoComplete))}
            <Select
              label={i18n.__('admin_credits_country')}
              withAsterisk
              searchable
              allowDeselect={false}
              autoComplete="country-name"
              error={errorOf('country')}
              data={countries}
              filter={beginningFirst}
              value={country || null}
              onChange={chosen => checkTaxId(taxId, chosen ?? '')}
            />
          </SimpleGrid>
          {business && (
            <TextInput
              label={i18n.__('admin_credits_tax_id')}
              withAsterisk
              autoComplete="off"
              error={errorOf('taxId') || (!!taxId && taxValid === false && i18n.__('admin_credits_tax_id_error'))}
              value={taxId}
              onChange={({ currentTarget }) => checkTaxId(currentTarget.value)}
            />
          )}
          {unprinted.length > 0 && (
            <Text role="status" size="sm">
              {i18n.__('admin_credits_unprinted', { letters: unprinted.slice(0, 20).join(' ') })}
            </Text>
          )}
          <Group justify="space-between">
            <Price basket={basket} details={details} />
            <Button type="submit" ml="auto">
              {i18n.__('admin_credits_pay')}
            </Button>
          </Group>
        </Stack>
      </form>
    </Modal>
  );
});
