import { createRequire } from 'node:module';
import { buffer } from 'node:stream/consumers';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { dateTag } from '#core/i18n/text-languages.ts';
import { inCents, priceOf } from './credit-packages.ts';
import type { Invoice, Purchase } from './purchases.ts';

const font = (weight: string) =>
  createRequire(import.meta.url).resolve(`@expo-google-fonts/inter/${weight}/Inter_${weight}.ttf`);

const invoiceNumber = ({ year, sequence }: Pick<Invoice, 'year' | 'sequence'>): string =>
  `${year}-${String(sequence).padStart(4, '0')}`;

const titleOf = ({ isCreditNote }: Invoice, language: string) =>
  i18n.__(isCreditNote ? 'admin_invoice_credit_note' : 'admin_invoice', {}, language);

/** What the document is called as a file. */
export const invoiceName = (invoice: Invoice, language: string): string =>
  `${titleOf(invoice, language)} ${invoiceNumber(invoice)}`;

// An A4 page, in points.
const left = 56;
const right = 539;
const bottom = 760;

interface Column {
  x: number;
  width: number;
  align: 'left' | 'right';
}
const columns: readonly Column[] = [
  { x: left, width: 240, align: 'left' },
  { x: 296, width: 60, align: 'right' },
  { x: 356, width: 83, align: 'right' },
  { x: 439, width: 100, align: 'right' },
];
const sums: readonly Column[] = [
  { x: 256, width: 183, align: 'right' },
  { x: 439, width: 100, align: 'right' },
];

/** The document as a PDF; a credit note names the invoice that it takes back. */
export async function invoicePdf(invoice: Invoice, purchase: Purchase, original?: Invoice): Promise<Uint8Array> {
  // The library is loaded here: few servers ever write an invoice.
  const { default: PDFDocument } = await import('pdfkit');
  const { customer, seller, items, vat, language } = purchase;
  const text = (key: TextKey, values = {}) => i18n.__(key, values, language);
  const sign = invoice.isCreditNote ? -1 : 1;
  const region = dateTag(language);
  const euros = new Intl.NumberFormat(region, { style: 'currency', currency: 'EUR', signDisplay: 'negative' });
  const money = (cents: number) => euros.format((sign * cents) / 100);
  const day = (date: Date) => new Intl.DateTimeFormat(region, { dateStyle: 'long', timeZone: 'UTC' }).format(date);
  const countryName = (code: string) => new Intl.DisplayNames(region, { type: 'region' }).of(code) ?? code;

  const title = titleOf(invoice, language);
  const page = new PDFDocument({
    size: 'A4',
    margins: { top: left, left, right: left, bottom: 0 },
    info: { Title: invoiceName(invoice, language), Author: seller.name },
    lang: language,
  });
  page.registerFont('plain', font('400Regular')).registerFont('strong', font('600SemiBold'));
  const strong = (size = 10) => page.font('strong').fontSize(size).fillColor('#16211f');
  const plain = (size = 10) => page.font('plain').fontSize(size).fillColor('#16211f');
  const faint = () => page.font('plain').fontSize(9).fillColor('#66746f');
  const rule = (y: number) => page.moveTo(left, y).lineTo(right, y).lineWidth(0.5).strokeColor('#d3dad8').stroke();

  strong(13).text(seller.name, left, 56, { width: 240 });
  const from = [...seller.address, countryName(seller.country), text('admin_invoice_tax_id', { taxId: seller.taxId })];
  faint().text(from.join('\n'), 319, 58, { width: 220, align: 'right', lineGap: 2 });

  strong(22).text(title, left, 150);
  const name = `${customer.firstName} ${customer.lastName}`;
  const to = [
    ...(customer.business ? [customer.name, name] : [name]),
    customer.line1,
    customer.line2,
    `${customer.postalCode} ${customer.city}`,
    customer.state,
    countryName(customer.country),
    customer.business && text('admin_invoice_tax_id', { taxId: customer.taxId }),
  ];
  plain().text(to.filter(Boolean).join('\n'), left, 196, { width: 250, lineGap: 3 });
  const endOfAddress = page.y;
  const about = [
    [text('admin_invoice_number'), invoiceNumber(invoice)],
    [text('admin_credits_date'), day(invoice.created)],
    ...(original ? [[text('admin_invoice'), invoiceNumber(original)]] : []),
  ] as const;
  about.forEach(([label = '', value = ''], i) => {
    faint().text(label, 339, 196 + i * 18, { width: 80 });
    plain().text(value, 419, 195 + i * 18, { width: 120, align: 'right' });
  });

  let y = Math.max(endOfAddress, 260) + 36;
  const row = (places: readonly Column[], cells: readonly string[], write = plain) => {
    if (y > bottom - 40) {
      page.addPage();
      y = left;
    }
    places.forEach(({ x, ...place }, i) => void write().text(cells[i] ?? '', x, y, place));
    y += 20;
  };
  const headings = ['admin_description', 'admin_invoice_count', 'admin_invoice_price', 'admin_invoice_amount'] as const;
  row(
    columns,
    headings.map(heading => text(heading)),
    faint,
  );
  rule(y - 4);
  y += 4;
  for (const { credits, price, amount } of items) {
    const sum = money(inCents(price) * amount);
    row(columns, [text('admin_credits_package', { credits }), String(amount), euros.format(price), sum]);
  }
  rule(y);
  y += 10;
  const { net, tax, total } = priceOf(items, vat);
  row(sums, [text('admin_invoice_net'), money(net)]);
  const percent = new Intl.NumberFormat(region).format(vat.percent);
  row(sums, [text('admin_invoice_vat', { percent }), money(tax)]);
  row(sums, [text('admin_invoice_total'), money(total)], () => strong(11));

  y += 20;
  const notes = [
    vat.exemption === 'reverse charge' && text('admin_invoice_reverse_charge'),
    vat.exemption === 'export' && text('admin_invoice_export'),
    invoice.isCreditNote
      ? text('admin_invoice_returned')
      : text('admin_invoice_paid', { day: day(purchase.paid ?? invoice.created) }),
  ];
  plain().text(notes.filter(Boolean).join('\n'), left, y, { width: right - left, lineGap: 3 });
  if (seller.footer) faint().text(seller.footer, left, bottom + 20, { width: right - left, align: 'center' });
  page.end();
  return buffer(page);
}
