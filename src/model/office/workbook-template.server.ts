import { DOMParser, type Document, type Element, XMLSerializer } from '@xmldom/xmldom';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';

type Files = Record<string, Uint8Array>;

function readXml(files: Files, path: string): Document {
  const file = files[path];
  if (!file) throw new Error(`The workbook lacks ${path}.`);
  return new DOMParser().parseFromString(strFromU8(file), 'text/xml');
}

const writeXml = (document: Document) => strToU8(new XMLSerializer().serializeToString(document));

const all = (parent: Document | Element, name: string): Element[] => [...parent.getElementsByTagNameNS('*', name)];

function pathOfSheet(files: Files, name: string): string {
  const sheet = all(readXml(files, 'xl/workbook.xml'), 'sheet').find(sheet => sheet.getAttribute('name') === name);
  const relation = [...(sheet?.attributes ?? [])].find(({ localName }) => localName === 'id')?.value;
  const target = all(readXml(files, 'xl/_rels/workbook.xml.rels'), 'Relationship')
    .find(found => found.getAttribute('Id') === relation)
    ?.getAttribute('Target');
  if (!sheet || !target) throw new Error(`The workbook has no sheet ${name}.`);
  return target.startsWith('/') ? target.slice(1) : `xl/${target}`;
}

const columnOf = (cell: Element) => cell.getAttribute('r')?.replace(/\d+/, '') ?? '';
const numberOf = (row: Element) => Number(row.getAttribute('r'));

function add(parent: Element, name: string, before: Element | null = null): Element {
  const qualified = parent.prefix ? `${parent.prefix}:${name}` : name;
  const made = (parent.ownerDocument as Document).createElementNS(parent.namespaceURI, qualified);
  parent.insertBefore(made, before);
  return made;
}

/** The row or cell of this reference, made in its place when the template has none. */
function place(parent: Element, name: 'row' | 'c', reference: string, isBehind: (other: Element) => boolean): Element {
  const others = all(parent, name);
  const known = others.find(other => other.getAttribute('r') === reference);
  if (known) return known;
  const made = add(parent, name, others.find(isBehind) ?? null);
  made.setAttribute('r', reference);
  return made;
}

/** Puts a value into a cell, which keeps its style and number format. */
function setValue(cell: Element, value: string | number): void {
  while (cell.firstChild) cell.removeChild(cell.firstChild);
  if (typeof value === 'number') {
    cell.removeAttribute('t');
    add(cell, 'v').textContent = String(value);
  } else {
    cell.setAttribute('t', 'inlineStr');
    add(add(cell, 'is'), 't').textContent = value;
  }
}

function cellAt(data: Element, letter: string, number: number): Element {
  const row = place(data, 'row', String(number), other => numberOf(other) > number);
  const isBehind = (other: Element) => columnOf(other).length > 1 || columnOf(other) > letter;
  return place(row, 'c', `${letter}${number}`, isBehind);
}

/** The cell to which the workbook gives this name. */
function cellNamed(files: Files, name: string, data: Element): Element | undefined {
  const named = all(readXml(files, 'xl/workbook.xml'), 'definedName').find(one => one.getAttribute('name') === name);
  const [, letter, number] = /!\$([A-Z])\$(\d+)$/.exec(named?.textContent ?? '') ?? [];
  return letter ? cellAt(data, letter, Number(number)) : undefined;
}

/**
 * Writes rows of values into a sheet of a workbook, from column A on, and `named` values into the cells that have such a
 * name there; everything else stays as the workbook has it. Formulas are calculated by whoever opens it.
 */
export function fillTemplate(
  template: Uint8Array,
  sheetName: string,
  firstRow: number,
  rows: readonly (readonly (string | number)[])[],
  named: Readonly<Record<string, number>> = {},
): Uint8Array {
  const files = unzipSync(template);
  const filled = pathOfSheet(files, sheetName);
  for (const path of Object.keys(files).filter(path => /^xl\/worksheets\/[^/]+\.xml$/.test(path))) {
    const sheet = readXml(files, path);
    const [data] = all(sheet, 'sheetData');
    if (path === filled && data) {
      rows.forEach((values, i) => {
        values.forEach((value, column) => {
          const letter = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'[column] ?? '';
          setValue(cellAt(data, letter, firstRow + i), value);
        });
      });
      for (const [name, value] of Object.entries(named)) {
        const cell = cellNamed(files, name, data);
        if (cell) setValue(cell, value);
      }
    }
    // The results beside the formulas are the template's.
    for (const formula of all(sheet, 'f')) {
      for (const result of all(formula.parentNode as Element, 'v')) result.parentNode?.removeChild(result);
    }
    files[path] = writeXml(sheet);
  }
  return zipSync(files);
}
