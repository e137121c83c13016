import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { closeOnBack } from '#platform/client/layers.ts';
import { Icon } from '#ui/icon.tsx';
import { SentPicture } from '#ui/sent-picture.tsx';
import { Slides } from './slides.tsx';

interface GalleryProps {
  /** The addresses of the pictures. */
  images: readonly string[];
  /** Leaves space around a picture rather than cutting it. */
  showsWhole?: boolean;
}

/** Pictures side by side. A tap shows them on the whole screen, another one brings them back. */
export const Gallery = observer(({ images, showsWhole = false }: GalleryProps) => {
  const [isLarge, setLarge] = useState(false);

  useEffect(() => {
    if (!isLarge) return;
    const keyPressed = ({ key }: KeyboardEvent) => key === 'Escape' && setLarge(false);
    window.addEventListener('keydown', keyPressed);
    const stopListening = closeOnBack(() => setLarge(false));
    return () => {
      window.removeEventListener('keydown', keyPressed);
      stopListening();
    };
  }, [isLarge]);

  return (
    <div className={`gallery ${isLarge ? 'large' : ''} ${isLarge || showsWhole ? 'whole' : ''}`}>
      <Slides>
        {images.map((url, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a picture may come twice.
          <button key={i} type="button" className="slide" aria-pressed={isLarge} onClick={() => setLarge(!isLarge)}>
            <SentPicture src={url} alt="" loading="lazy" />
            <Icon name={isLarge ? 'close' : 'enlarge'} size={22} label={i18n.__('player_picture_enlarge')} />
          </button>
        ))}
      </Slides>
    </div>
  );
});
