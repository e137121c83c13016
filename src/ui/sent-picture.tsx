import { observer } from 'mobx-react-lite';
import { type ComponentProps, type SyntheticEvent, useState } from 'react';
import { Icon } from './icon.tsx';

/**
 * The pixels of the largest photo that a phone takes. A file of some kilobytes may hold many more: drawing them would
 * stop the page of whoever looks at it.
 */
const mostPixels = 50_000_000;

type Look = { at?: string; isTooLarge: boolean };

/** A picture that players may have sent. Browsers unpack only what they draw, so it is hidden until its size is known. */
export const SentPicture = observer(({ onError, ...picture }: Omit<ComponentProps<'img'>, 'style' | 'onLoad'>) => {
  const { src, alt } = picture;
  const [look, setLook] = useState<Look>();
  const isKnown = look?.at === src;
  if (isKnown && look?.isTooLarge) return <Icon name="picture" size={48} label={alt || undefined} />;

  const loaded = ({ currentTarget: { naturalWidth, naturalHeight } }: SyntheticEvent<HTMLImageElement>) =>
    setLook({ at: src, isTooLarge: naturalWidth * naturalHeight > mostPixels });
  const failed = (event: SyntheticEvent<HTMLImageElement>) => {
    setLook({ at: src, isTooLarge: false });
    onError?.(event);
  };
  return (
    // biome-ignore lint/a11y/useAltText: the caller gives it.
    <img {...picture} style={{ visibility: isKnown ? undefined : 'hidden' }} onLoad={loaded} onError={failed} />
  );
});
