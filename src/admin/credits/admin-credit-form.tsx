import { Button, Group, Text } from '@mantine/core';
import Minus from 'lucide-react/icons/minus';
import Plus from 'lucide-react/icons/plus';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { Lines } from '#admin/ui/lines.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { Section } from '#admin/ui/section.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import {
  type CreditPackage,
  calculateCosts,
  calculateCreditAmount,
  creditPackages,
  type LineItem,
} from '#model/office/credit-packages.ts';
import { getInvoiceDetails } from '#model/office/purchase-operations.ts';
import { emptyDetails, type InvoiceDetails } from '#model/office/purchases.ts';
import { pageClient } from '#platform/client/page.ts';
import { showDuring } from '#ui/kit/dialogs.tsx';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { addLineItem, removeLineItem } from './basket.ts';
import { loadCheckout } from './checkout.ts';
import { inEuros } from './euros.ts';
import { InvoiceDetailsModal } from './invoice-details.tsx';

/** The stored invoice details, with the account's own name where no other is given. */
async function fetchDetails(): Promise<InvoiceDetails> {
  const details = await getInvoiceDetails();
  if (details.firstName || details.lastName) return details;
  const { firstName = '', lastName = '' } = pageClient().user?.profile ?? {};
  return { ...details, firstName: String(firstName), lastName: String(lastName) };
}

interface PackageProps {
  item: CreditPackage;
  amount: number;
  onAdd(): void;
  onRemove(): void;
}

const PackageLine = observer(({ item: { credits, price }, amount, onAdd, onRemove }: PackageProps) => (
  <li>
    <strong>{i18n.__('admin_credits_package', { credits })}</strong>
    <span className="figure">{inEuros(price)}</span>
    <Group gap={2} wrap="nowrap">
      <SignButton
        label={i18n.__('admin_credits_package_less', { credits })}
        sign={Minus}
        disabled={!amount}
        onClick={onRemove}
      />
      <span className="credit-count">{amount}</span>
      <SignButton
        label={i18n.__('admin_credits_package_more', { credits })}
        sign={Plus}
        variant="light"
        color="accent"
        onClick={onAdd}
      />
    </Group>
  </li>
));

/** Credits to buy: a basket of packages, then who pays, then the checkout. */
export const AdminCreditForm = observer(() => {
  const [stored, setStored] = useState(emptyDetails);
  const payer = useOfficeForm({ about: 'invoice details', stored, isBusy: false });
  // A customer who comes back from the checkout begins a new basket.
  const form = useOfficeForm<{ basket: LineItem[] }>({ about: null, stored: { basket: [] }, isBusy: false });
  const { basket } = form.values;
  const setBasket = (changed: LineItem[]) => form.setFieldValue('basket', changed);
  const [isOpen, setOpen] = useState(false);
  useEffect(() => void loadCheckout(), []);

  const showInvoiceDetails = async () => {
    const wait = { title: i18n.__('admin_credits_request_details'), text: i18n.__('admin_credits_pleasewait') };
    // When the stored details can't be fetched, the form opens empty.
    await showDuring(wait, fetchDetails()).then(setStored, console.warn);
    setOpen(true);
  };
  return (
    <Section title={i18n.__('admin_credits_buy')} note={i18n.__('admin_credits_without_vat')}>
      <div className="credit-packages">
        <Lines>
          {creditPackages().map(item => (
            <PackageLine
              key={item.credits}
              item={item}
              amount={basket.find(({ credits }) => credits === item.credits)?.amount ?? 0}
              onAdd={() => setBasket(addLineItem(basket, item))}
              onRemove={() => setBasket(removeLineItem(basket, item))}
            />
          ))}
        </Lines>
      </div>
      <div className="credit-sums" aria-live="polite">
        <Text>{i18n.__('admin_credits_total')}</Text>
        <Text>{i18n.__('admin_credits_package', { credits: calculateCreditAmount(basket) })}</Text>
        <Text fw={650}>{inEuros(calculateCosts(basket))}</Text>
      </div>
      <Button disabled={!basket.length} onClick={showInvoiceDetails}>
        {i18n.__('admin_credits_continue')}
      </Button>
      <InvoiceDetailsModal
        basket={basket}
        details={payer.values}
        onChange={payer.setValues}
        isOpen={isOpen}
        close={() => setOpen(false)}
      />
    </Section>
  );
});
