/*
 * Shows uploads as slides, with a matching row of thumbnails built from the same list in the same
 * order. Videos play in their slide, while a photo is a button that stores its address, which
 * opens a layer over the gallery until that is closed.
 */
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { PublicResults } from '#model/played/public-results.ts';
import { PictureLayer } from '#ui/picture-layer.tsx';
import { SentPicture } from '#ui/sent-picture.tsx';
import { Slides } from '../ui/slides.tsx';

type Upload = PublicResults['uploads'][number];

/**
 * The folder of the file tells a video from a photo; an upload without a folder counts as a photo.
 */
const isVideo = ({ fileInfo }: Upload) => !!fileInfo.subDirectory?.includes('video');

/** The photos and videos that the teams sent. A tap enlarges a photo. */
export const ResultsGallery = observer(({ uploads }: { uploads: readonly Upload[] }) => {
  // Holds the address of the enlarged photo, and undefined while none is open. A photo without an
  // address therefore opens nothing.
  const [enlarged, setEnlarged] = useState<string>();
  return (
    <div className="gallery whole">
      <Slides thumbnails={uploads.map(one => (isVideo(one) ? '/images/video-thumb.jpg' : (one.fileInfo.url ?? '')))}>
        {uploads.map(one =>
          isVideo(one) ? (
            <div key={one._id} className="slide">
              {/* biome-ignore lint/a11y/useMediaCaption: a team recorded it on its way. */}
              <video src={one.fileInfo.url} controls playsInline preload="metadata" />
            </div>
          ) : (
            <button
              key={one._id}
              type="button"
              className="slide"
              aria-label={i18n.__('player_picture_enlarge')}
              onClick={() => setEnlarged(one.fileInfo.url)}
            >
              <SentPicture src={one.fileInfo.url} alt="" loading="lazy" />
            </button>
          ),
        )}
      </Slides>
      {enlarged && <PictureLayer url={enlarged} onClose={() => setEnlarged(undefined)} />}
    </div>
  );
});
