import { setImmediate as othersTurn } from 'node:timers/promises';
import { strFromU8, strToU8, unzipSync, Zip, ZipDeflate } from 'fflate';
import writeExcelFile from 'write-excel-file/universal';

export type Cell = string | boolean | Date | undefined;

export interface Sheet {
  name: string;
  rows: Iterable<readonly Cell[]>;
}

/** Letters that are compressed at once, which takes some milliseconds. */
const portion = 100_000;

const textsPath = 'xl/sharedStrings.xml';

/** How a sheet looks: the widths of its columns, in letters. Its first row stays in sight. */
const lookOf = (widths: readonly number[]) => ({
  columns: widths.map(width => ({ width })),
  dateFormat: 'yyyy-mm-dd hh:mm:ss',
  stickyRowsCount: 1,
});

/** Days since the last one of 1899, as spreadsheets count. */
const serialOf = (date: Date): number => date.getTime() / 86_400_000 + 25_569;

const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };
const escaped = (text: string): string => text.replace(/[&<>]/g, sign => escapes[sign] ?? sign);

/** Writes a workbook row by row while it is being sent: made at once, a million rows hold everybody up for a minute. */
export async function* longWorkbook(sheets: readonly Sheet[], widths: readonly number[]): AsyncGenerator<Uint8Array> {
  // Each sheet begins with a date, from which all others have their style.
  const empty = sheets.map(({ name }) => ({ ...lookOf(widths), data: [[new Date(0)]], sheet: name }));
  const { [textsPath]: _, ...frame } = unzipSync(
    new Uint8Array(await (await writeExcelFile(empty).toBlob()).arrayBuffer()),
  );
  const texts = new Map<string, number>();

  const cellOf = (value: Cell, reference: string, dateStyle: string): string => {
    if (value === undefined) return '';
    if (value instanceof Date) return `<c r="${reference}"${dateStyle}><v>${serialOf(value)}</v></c>`;
    if (typeof value === 'boolean') return `<c r="${reference}" t="b"><v>${Number(value)}</v></c>`;
    const known = texts.get(value) ?? texts.size;
    texts.set(value, known);
    return `<c r="${reference}" t="s"><v>${known}</v></c>`;
  };

  function* sheetOf(xml: string, { rows }: Sheet) {
    const [, dateStyle = ''] = /<c r="A1"( s="\d+")>/.exec(xml) ?? [];
    yield xml.slice(0, xml.indexOf('<row '));
    let number = 0;
    for (const row of rows) {
      number++;
      const cells = row.map((value, i) => cellOf(value, `${String.fromCharCode(65 + i)}${number}`, dateStyle));
      yield `<row r="${number}">${cells.join('')}</row>`;
    }
    yield xml.slice(xml.indexOf('</sheetData>'));
  }

  function* textsOf() {
    yield '<?xml version="1.0"?><sst xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">';
    for (const text of texts.keys()) yield `<si><t xml:space="preserve">${escaped(text)}</t></si>`;
    yield '</sst>';
  }

  const ready: Uint8Array[] = [];
  const zip = new Zip((error, data) => {
    if (error) throw error;
    ready.push(data);
  });
  async function* add(path: string, parts: Iterable<string>) {
    const file = new ZipDeflate(path);
    zip.add(file);
    let waiting = '';
    for (const part of parts) {
      waiting += part;
      if (waiting.length < portion) continue;
      file.push(strToU8(waiting));
      waiting = '';
      yield* ready.splice(0);
      await othersTurn();
    }
    file.push(strToU8(waiting), true);
    yield* ready.splice(0);
  }

  for (const [path, content] of Object.entries(frame)) {
    const sheet = sheets[Number(/^xl\/worksheets\/sheet(\d+)\.xml$/.exec(path)?.[1]) - 1];
    const xml = strFromU8(content);
    yield* add(path, sheet ? sheetOf(xml, sheet) : [xml]);
  }
  yield* add(textsPath, textsOf());
  zip.end();
  yield* ready;
}
