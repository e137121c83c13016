import './answer-media.css';
import { Button, TextInput } from '@mantine/core';
import Maximize2 from 'lucide-react/icons/maximize-2';
import Minimize2 from 'lucide-react/icons/minimize-2';
import Video from 'lucide-react/icons/video';
import { observer } from 'mobx-react-lite';
import { useRef, useState } from 'react';
import { applyBorder, inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { ThemeFields } from '#core/theme.ts';
import { Uploads } from '#model/play/uploads.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { tellFailure } from '#ui/kit/dialogs.tsx';
import { showNotice } from '#ui/notices.ts';
import { SentPicture } from '#ui/sent-picture.tsx';

/** The address of the photo or video in an answer, good anywhere; empty while there is none. */
export function mediaAddress({ videoId, photoId }: { videoId?: string; photoId?: string } = {}): string {
  const url = Uploads.live.findOne(videoId ?? photoId)?.fileInfo?.url;
  return url ? new URL(url, location.origin).href : '';
}

/** A photo that a tap enlarges, and the next tap brings back. */
export const GameleaderImage = observer(({ image }: { image: string }) => {
  const [big, setBig] = useState(false);
  const Sign = big ? Minimize2 : Maximize2;
  return (
    <button type="button" className={big ? 'answer-image big' : 'answer-image'} onClick={() => setBig(!big)}>
      <SentPicture src={image} alt={i18n.__('gameleader_checks_photo_caption')} />
      <Sign size={22} aria-hidden />
    </button>
  );
});

interface MediaProps {
  theme: ThemeFields;
}

/** Plays a video in the page, or outside the console. */
export const GameleaderVideo = observer(({ video, theme }: MediaProps & { video: string }) => (
  <div className="answer-video">
    {/* biome-ignore lint/a11y/useMediaCaption: a team has just recorded it. */}
    <video controls playsInline preload="metadata" key={video}>
      <source src={video} type="video/mp4" />
    </video>
    <Button
      className={inColours(theme, 'buttonSecondary', 'textButtonSecondary')}
      size="lg"
      leftSection={<Video size={20} aria-hidden />}
      onClick={() => phone.openOutside(video)}
    >
      {i18n.__('gameleader_checks_view_video_buttontext')}
    </Button>
  </div>
));

async function copy(field: HTMLInputElement): Promise<void> {
  field.select();
  // Pages without encryption have no clipboard of their own.
  if (navigator.clipboard) await navigator.clipboard.writeText(field.value);
  else document.execCommand('copy');
  showNotice({ kind: 'success', message: i18n.__('gameleader_checks_share_link_copied'), options: {} });
}

/** The address of a photo or video, to be passed on. */
export const ShareMediaBox = observer(({ url, theme }: MediaProps & { url: string }) => {
  const field = useRef<HTMLInputElement>(null);
  return (
    <div className="share-box">
      <TextInput
        ref={field}
        readOnly
        value={url}
        aria-label={i18n.__('gameleader_checks_share_caption')}
        classNames={{ input: applyBorder(theme.buttonSecondary) }}
        onFocus={({ currentTarget }) => currentTarget.select()}
      />
      <Button
        className={inColours(theme, 'buttonSecondary', 'textButtonSecondary')}
        onClick={() => field.current && void copy(field.current).catch(tellFailure)}
      >
        {i18n.__('gameleader_checks_share_buttontext')}
      </Button>
    </div>
  );
});
