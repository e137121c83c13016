import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { mediaObjTranslate } from '#core/languages.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { FileInfo, MediaValue } from '#model/content/media.ts';
import { usePlay } from '../play/play.ts';
import { Button } from '../ui/button.tsx';
import { removeMapOverlay } from './operations.ts';

function pictureOf(image: MediaValue<FileInfo> | undefined): { backgroundImage?: string } {
  const url = mediaObjTranslate(image, i18n.getLanguage())?.url;
  return { backgroundImage: url && `url("${encodeURI(url)}")` };
}

/** A picture that the game has laid over the map of this team. */
export const MapOverlay = observer(() => {
  const { team } = usePlay();
  const { image, visible, closeInfo } = team.mapOverlay ?? {};
  if (!visible || !image) return null;
  return (
    <>
      <div className="mapPicture mapOverlay" style={pictureOf(image)} />
      {closeInfo?.closeable && (
        <div className="closeOverlay">
          <Button onClick={() => void removeMapOverlay(team._id).catch(error => console.warn(error))}>
            {closeInfo.closeButtonText?.[i18n.getLanguage() ?? ''] || i18n.__('close')}
          </Button>
        </div>
      )}
    </>
  );
});

/** The picture that a game without positions has in place of a map. */
export const ReplacementImage = observer(({ image }: { image: MediaValue<FileInfo> }) => (
  <div className="mapPicture" style={{ ...themeProvider.backgroundPrimary(usePlay().theme), ...pictureOf(image) }} />
));
