import './picture-layer.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { closeOnBack } from '#platform/client/layers.ts';
import { Icon } from './icon.tsx';
import { SentPicture } from './sent-picture.tsx';

interface PictureLayerProps {
  /** The picture's address. */
  url: string;
  /** Any tap, the escape key or the phone's back button. */
  onClose(): void;
  /** Stands below the picture. */
  children?: ReactNode;
}

/** One picture over everything else. */
export const PictureLayer = observer(({ url, onClose, children }: PictureLayerProps) => {
  const layer = useRef<HTMLDialogElement>(null);
  const wentBack = useEffectEvent(() => onClose());
  useEffect(() => {
    layer.current?.showModal();
    return closeOnBack(() => wentBack());
  }, []);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the escape key and the button do the same.
    <dialog ref={layer} className="picture-layer" onClick={onClose} onClose={onClose}>
      <button type="button" className="back">
        <Icon name="back" size={24} />
        {i18n.__('back_linktext')}
      </button>
      <SentPicture src={url} alt="" />
      {children}
    </dialog>
  );
});
