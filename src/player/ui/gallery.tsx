import './gallery.css';
import { useEffect, useRef, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { Icon } from '#ui/icon.tsx';

interface GalleryProps {
  /** Addresses. */
  images: readonly string[];
  /** Leaves space around a picture rather than cutting it. */
  showsWhole?: boolean;
}

/** Pictures side by side, to wipe through. A tap shows them on the whole screen, another one brings them back. */
export function Gallery({ images, showsWhole = false }: GalleryProps) {
  const [isLarge, setLarge] = useState(false);
  const [at, setAt] = useState(0);
  const row = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!isLarge) return;
    const keyPressed = ({ key }: KeyboardEvent) => key === 'Escape' && setLarge(false);
    window.addEventListener('keydown', keyPressed);
    const stopListening = phone.onBack(() => setLarge(false));
    return () => {
      window.removeEventListener('keydown', keyPressed);
      stopListening();
    };
  }, [isLarge]);

  const turnTo = (place: number) => row.current?.children[place]?.scrollIntoView({ block: 'nearest', inline: 'start' });
  return (
    <div className={`gallery ${isLarge ? 'large' : ''} ${isLarge || showsWhole ? 'whole' : ''}`}>
      <div
        ref={row}
        className="slides"
        onScroll={({ currentTarget: { scrollLeft, clientWidth } }) => setAt(Math.round(scrollLeft / clientWidth))}
      >
        {images.map((url, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a picture may come twice.
          <button key={i} type="button" className="slide" aria-pressed={isLarge} onClick={() => setLarge(!isLarge)}>
            <img src={url} alt="" />
            <Icon name={isLarge ? 'close' : 'enlarge'} size={22} label={i18n.__('player_picture_enlarge')} />
          </button>
        ))}
      </div>
      {images.length > 1 && (
        <nav>
          <button type="button" disabled={at === 0} onClick={() => turnTo(at - 1)}>
            <Icon name="back" label={i18n.__('back_linktext')} />
          </button>
          {at + 1} / {images.length}
          <button type="button" disabled={at === images.length - 1} onClick={() => turnTo(at + 1)}>
            <Icon name="next" label={i18n.__('continue')} />
          </button>
        </nav>
      )}
    </div>
  );
}
