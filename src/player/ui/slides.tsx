/*
 * Shows its children in a scrolling row and keeps the number of the current one in `at`. The
 * scroll position leads: buttons and thumbnails only scroll the row, and its scroll events then
 * update `at`. A swipe therefore takes the same path as a press, and the counter, the disabled
 * buttons and the pausing of videos follow from `at`.
 */
import './gallery.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { Icon } from '#ui/icon.tsx';
import { SentPicture } from '#ui/sent-picture.tsx';

interface SlidesProps {
  /**
   * Places are counted in the row's DOM elements, so each child should render exactly one;
   * thumbnails must come in the same order.
   */
  children: readonly ReactNode[];
  /** Addresses of small pictures that lead to each of them. */
  thumbnails?: readonly string[];
}

/** Pictures and videos side by side, to wipe through. */
export const Slides = observer(({ children, thumbnails = [] }: SlidesProps) => {
  // Rounded from the scroll position: in a row 400 wide, 190 gives slide 0 and 210 gives slide 1.
  const [at, setAt] = useState(0);
  const row = useRef<HTMLDivElement>(null);
  // `nearest` avoids moving the page up or down when the slide is already in view. A place without
  // a slide does nothing.
  const turnTo = (place: number) => row.current?.children[place]?.scrollIntoView({ block: 'nearest', inline: 'start' });

  useEffect(() => {
    // A video that is left behind falls silent.
    for (const [i, slide] of [...(row.current?.children ?? [])].entries()) {
      if (i !== at) slide.querySelector('video')?.pause();
    }
  }, [at]);

  return (
    <>
      <div
        ref={row}
        className="slides"
        onScroll={({ currentTarget: { scrollLeft, clientWidth } }) => setAt(Math.round(scrollLeft / clientWidth))}
      >
        {children}
      </div>
      {children.length > 1 && (
        <nav>
          <button type="button" disabled={at === 0} onClick={() => turnTo(at - 1)}>
            <Icon name="back" label={i18n.__('back_linktext')} />
          </button>
          <span>{`${at + 1} / ${children.length}`}</span>
          <button type="button" disabled={at === children.length - 1} onClick={() => turnTo(at + 1)}>
            <Icon name="next" label={i18n.__('continue')} />
          </button>
        </nav>
      )}
      {thumbnails.length > 1 && (
        <div className="thumbnails">
          {thumbnails.map((url, i) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: videos share theirs.
            <button key={i} type="button" aria-current={i === at} aria-label={String(i + 1)} onClick={() => turnTo(i)}>
              <SentPicture src={url} alt="" loading="lazy" />
            </button>
          ))}
        </div>
      )}
    </>
  );
});
