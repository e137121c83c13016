import { observer } from 'mobx-react-lite';
import { type ComponentProps, type SyntheticEvent, useEffect, useRef, useState } from 'react';
import { Icon } from './icon.tsx';

/**
 * The pixels of the largest photo that a phone takes. A file of some kilobytes may hold many more: drawing them would
 * stop the page of whoever looks at it.
 */
const mostPixels = 50_000_000;

/** Milliseconds between two looks at a picture whose size isn't known yet. */
const pause = 200;

type Look = { at?: string; isTooLarge: boolean };

const lookAt = ({ naturalWidth, naturalHeight }: HTMLImageElement, at?: string): Look => ({
  at,
  isTooLarge: naturalWidth * naturalHeight > mostPixels,
});

/** A picture that players may have sent. Browsers unpack only what they draw, so it is hidden until its size is known. */
export const SentPicture = observer(({ onError, ...picture }: Omit<ComponentProps<'img'>, 'style' | 'onLoad'>) => {
  const { src, alt } = picture;
  const [look, setLook] = useState<Look>();
  const shown = useRef<HTMLImageElement>(null);
  const isKnown = look?.at === src;

  useEffect(() => {
    const picture = shown.current;
    if (isKnown || !picture) return;
    // The size stands at the beginning of a file: on a slow line the picture then shows as it comes, long before its end.
    const measure = () => {
      if (picture.naturalWidth) setLook(lookAt(picture, src));
    };
    let measuring: ReturnType<typeof setInterval> | undefined;
    // In a list of hundreds those that nobody sees would keep the phone busy.
    const sight = new IntersectionObserver(entries => {
      clearInterval(measuring);
      if (entries.at(-1)?.isIntersecting) measuring = setInterval(measure, pause);
    });
    sight.observe(picture);
    return () => {
      sight.disconnect();
      clearInterval(measuring);
    };
  }, [isKnown, src]);

  if (isKnown && look?.isTooLarge) return <Icon name="picture" size={48} label={alt || undefined} />;

  const failed = (event: SyntheticEvent<HTMLImageElement>) => {
    setLook({ at: src, isTooLarge: false });
    onError?.(event);
  };
  return (
    // biome-ignore lint/a11y/useAltText: the caller gives it.
    <img
      {...picture}
      // Another picture gets an element of its own: browsers go on telling the size of the one before.
      key={src}
      ref={shown}
      style={{ visibility: isKnown ? undefined : 'hidden' }}
      onLoad={({ currentTarget }) => setLook(lookAt(currentTarget, src))}
      onError={failed}
    />
  );
});
