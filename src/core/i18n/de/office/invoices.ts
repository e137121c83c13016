import type { invoices as keys } from '#core/i18n/en/office/invoices.ts';

export const invoices: Record<keyof typeof keys, string> = {
  admin_invoice: 'Rechnung',
  admin_invoice_amount: 'Betrag',
  admin_invoice_count: 'Anzahl',
  admin_invoice_credit_note: 'Rechnungskorrektur',
  admin_invoice_export: 'Nicht steuerbar: Der Leistungsempfänger ist außerhalb der Europäischen Union ansässig.',
  admin_invoice_net: 'Nettobetrag',
  admin_invoice_number: 'Nummer',
  admin_invoice_paid: 'Bezahlt am __day__. Vielen Dank.',
  admin_invoice_price: 'Preis',
  admin_invoice_returned: 'Sie erhalten diesen Betrag auf dem Weg zurück, auf dem Sie bezahlt haben.',
  admin_invoice_reverse_charge: 'Steuerschuldnerschaft des Leistungsempfängers.',
  admin_invoice_tax_id: 'USt-IdNr. __taxId__',
  admin_invoice_total: 'Gesamtbetrag',
  admin_invoice_vat: 'USt. __percent__ %',
};
