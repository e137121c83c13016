import './media-area.css';
import { observer } from 'mobx-react-lite';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { clientState } from '#platform/client/page.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { userSettings } from '#ui/client-state.ts';
import { VideoPlayer } from '#ui/video-embeds.tsx';
import { Gallery } from '../ui/gallery.tsx';
import { useTheme } from '../ui/theme.ts';
import type { AssignmentContent } from './assignment-content.ts';

/** Whether pictures are shown whole: those of some customers hold texts. */
const showsWhole = () =>
  (clientState.get(userSettings)?.features ?? publicSettings().features)?.includes('forceContain') ?? false;

/** The pictures or the video above the text of an assignment. */
export const MediaArea = observer(({ video, images }: Pick<AssignmentContent, 'video' | 'images'>) => {
  const theme = useTheme();
  if (video?.videoType === 'embed') {
    return (
      <div className="mediaArea film">
        <VideoPlayer key={video.videoId} provider={video.videoProvider} id={video.videoId} />
      </div>
    );
  }
  if (images.length) {
    return (
      <div className="mediaArea">
        <Gallery key={images.join()} images={images} showsWhole={showsWhole()} />
      </div>
    );
  }
  return (
    <div className="mediaArea empty" style={themeProvider.backgroundPrimary(theme)}>
      <div className="pattern" style={themeProvider.backgroundSecondary(theme)} />
    </div>
  );
});
