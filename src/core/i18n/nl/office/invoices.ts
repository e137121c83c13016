import type { invoices as keys } from '#core/i18n/en/office/invoices.ts';

export const invoices: Record<keyof typeof keys, string> = {
  admin_invoice: 'Factuur',
  admin_invoice_amount: 'Bedrag',
  admin_invoice_count: 'Aantal',
  admin_invoice_credit_note: 'Creditfactuur',
  admin_invoice_export: 'Geen btw verschuldigd: de afnemer is buiten de Europese Unie gevestigd.',
  admin_invoice_net: 'Totaal zonder btw',
  admin_invoice_number: 'Nummer',
  admin_invoice_paid: 'Betaald op __day__. Bedankt.',
  admin_invoice_price: 'Prijs',
  admin_invoice_returned: 'Je krijgt dit bedrag terug op de manier waarop je hebt betaald.',
  admin_invoice_reverse_charge: 'Btw verlegd naar de afnemer.',
  admin_invoice_tax_id: 'Btw-nummer __taxId__',
  admin_invoice_total: 'Totaal',
  admin_invoice_vat: 'Btw __percent__%',
};
