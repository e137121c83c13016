import './admin-image-gallery.css';
import ChevronLeft from 'lucide-react/icons/chevron-left';
import ChevronRight from 'lucide-react/icons/chevron-right';
import Trash from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';

interface AdminImageGalleryProps {
  images: readonly { url?: string }[];
  /** The action whose pictures these are. */
  actionId: string;
  callbacks: { deleteCallback(actionId: string, position: number, url: string | undefined): void };
  /** There may be several pictures, which can be removed one by one. */
  multi?: boolean;
  /** Closes the dialog around the gallery: called when its last picture goes. */
  close(): void;
}

/** Pictures of an action: one at a time, with all of them below it to choose from. */
export const AdminImageGallery = observer((props: AdminImageGalleryProps) => {
  const { images, actionId, callbacks, multi, close } = props;
  const [chosen, setChosen] = useState({ position: 0, url: images[0]?.url });
  const choose = (position: number) => setChosen({ position, url: images[position]?.url });
  const last = images.length - 1;
  // Others may have added or removed pictures before the chosen one.
  const moved = images.findIndex(({ url }) => url === chosen.url);
  const isThere = images[chosen.position]?.url === chosen.url || moved < 0;
  const shown = Math.min(isThere ? chosen.position : moved, last);
  const nameOf = (position: number) => i18n.__('admin_image_number', { number: position + 1 });

  const remove = (position: number) => {
    callbacks.deleteCallback(actionId, position, images[position]?.url);
    if (images.length < 2) close();
  };

  return (
    <div className="image-gallery">
      <figure>
        {last > 0 && (
          <SignButton
            label={i18n.__('admin_image_previous')}
            sign={ChevronLeft}
            disabled={shown <= 0}
            onClick={() => choose(shown - 1)}
          />
        )}
        <img src={images[shown]?.url} alt={nameOf(shown)} />
        {last > 0 && (
          <SignButton
            label={i18n.__('admin_image_next')}
            sign={ChevronRight}
            disabled={shown >= last}
            onClick={() => choose(shown + 1)}
          />
        )}
      </figure>
      {multi && (
        <ul>
          {images.map(({ url }, position) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a picture may be there twice.
            <li key={`${url} ${position}`}>
              <button type="button" aria-current={position === shown} onClick={() => choose(position)}>
                <img src={url} alt={nameOf(position)} />
              </button>
              <SignButton
                label={`${i18n.__('admin_delete_button')}: ${nameOf(position)}`}
                sign={Trash}
                color="red"
                onClick={() => remove(position)}
              />
            </li>
          ))}
        </ul>
      )}
    </div>
  );
});
