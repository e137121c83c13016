import { observer } from 'mobx-react-lite';
import { type ReactNode, type RefObject, useCallback, useReducer, useRef, useState } from 'react';
import type { Document } from '#platform/shared/documents.ts';
import { IfDrawable } from './if-drawable.tsx';
import { useNearScreen } from './near-screen.tsx';

const rowsAtOnce = 40;

interface Rows {
  records: readonly Document[];
  /** Its rows stand in a table, or are lines of a list. */
  of: 'table' | 'list';
  /** Pixels of a row's height, about. */
  rowHeight: number;
  /** The text by which the browser's search finds a row before it is drawn. */
  textOf(record: Document): string;
}

interface PlaceProps extends Rows {
  from: number;
  to: number;
  show(records: readonly Document[]): void;
}

// React knows the attribute only as a yes or no.
const hideUntilFound = (element: HTMLElement | null) => element?.setAttribute('hidden', 'until-found');

/** Keeps the place of rows that aren't drawn yet. */
const Place = observer(({ records, of, rowHeight, textOf, from, to, show }: PlaceProps) => {
  const place = useRef<HTMLElement>(null);
  const own = records.slice(from, to);
  useNearScreen(place, () => show(own));
  // It stands on the element around the texts: browsers that know nothing of "until-found" leave those out.
  const height = own.length * rowHeight;
  // Each text stands where its row will be: the search scrolls there, and that draws the rows.
  const texts = (
    <div ref={hideUntilFound} style={{ overflow: 'clip', whiteSpace: 'pre', lineHeight: `${rowHeight}px` }}>
      {own.map(textOf).join('\n')}
    </div>
  );
  return of === 'list' ? (
    <li ref={place as RefObject<HTMLLIElement>} className="place" style={{ height }} aria-hidden>
      {texts}
    </li>
  ) : (
    <tr ref={place as RefObject<HTMLTableRowElement>} aria-hidden>
      <td colSpan={100} style={{ height, padding: 0 }}>
        {texts}
      </td>
    </tr>
  );
});

interface LongListProps extends Rows {
  children(record: Document): ReactNode;
}

/** One row, which stays as it is while others are drawn. */
const Row = observer(({ record, draw }: { record: Document; draw: LongListProps['children'] }) => draw(record));

/** A list of thousands of rows. Each is drawn once it comes near the screen, for good: typed values stay. */
export const LongList = observer(({ children: draw, ...rows }: LongListProps) => {
  const { records } = rows;
  const [drawn] = useState(() => new Set<string>());
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const add = useCallback(
    (shown: readonly Document[]) => {
      for (const { _id } of shown) drawn.add(_id);
    },
    [drawn],
  );
  const show = useCallback(
    (shown: readonly Document[]) => {
      add(shown);
      redraw();
    },
    [add],
  );
  add(records.slice(0, rowsAtOnce));

  const parts: ReactNode[] = [];
  for (let from = 0; from < records.length; ) {
    const first = records[from] as Document;
    if (drawn.has(first._id)) {
      parts.push(
        <IfDrawable key={first._id}>
          <Row record={first} draw={draw} />
        </IfDrawable>,
      );
      from++;
      continue;
    }
    let to = from + 1;
    while (to < records.length && to - from < rowsAtOnce && !drawn.has(records[to]?._id ?? '')) to++;
    parts.push(<Place key={`place of ${first._id}`} {...rows} from={from} to={to} show={show} />);
    from = to;
  }
  return parts;
});
