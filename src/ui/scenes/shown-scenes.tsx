/*
 * Chooses which scenes an assignment or message offers, and loads the code of each through a
 * dynamic import. AR content at places goes to GeoAR as it is. A picture on a tracker first needs
 * the address of its target file, which is asked for by the tracker's id, and any other AR content
 * gives way to the unsupported node. VR stands beside this and depends on none of it.
 */
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useState } from 'react';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import type { ArOverlay, VrPicture } from '#model/content/media.ts';
import type { getMindFileUrlForId as GetMindFileUrlForId } from '#model/office/tracker-operations.ts';
import { remote } from '#platform/client/remote.ts';
import { loadable } from '../loadable.tsx';
import type { Place } from './geo-places.ts';

const getMindFileUrlForId = remote<typeof GetMindFileUrlForId>('getMindFileUrlForId');

const ImageTargetAR = loadable(() => import('./image-target-ar.tsx'));
const GeoAR = loadable(() => import('./geo-ar.tsx'));
const VR = loadable(() => import('./vr.tsx'));

export interface Scenes {
  ar?: ArOverlay;
  arButton?: string;
  vr?: VrPicture;
  vrButton?: string;
}

interface ShownScenesProps extends Scenes {
  theme?: PlayerTheme;
  /** The phone's last position. */
  lastKnown?: Place;
  /** Takes the place of AR content that can't be shown. */
  unsupported?: ReactNode;
}

/** The address of the file by which phones recognise a tracker's picture. */
function useImageTarget(trackerId: string | undefined): string | 'none' | undefined {
  // The address is kept with its tracker's id, so that after a change of tracker the old address
  // isn't taken for the new one, not even in the first rendering.
  const [found, setFound] = useState<{ trackerId: string; address: string | 'none' }>();
  useEffect(() => {
    if (!trackerId) return;
    // Answers may come after the tracker has changed or the component has gone; the cleanup makes
    // them count for nothing.
    let isCurrent = true;
    getMindFileUrlForId(trackerId).then(
      ({ mindFileUrl = 'none' }) => isCurrent && setFound({ trackerId, address: mindFileUrl }),
      () => isCurrent && setFound({ trackerId, address: 'none' }),
    );
    return () => {
      isCurrent = false;
    };
  }, [trackerId]);
  // Undefined means that the answer is still awaited, 'none' that there is no file or the request
  // failed.
  return found?.trackerId === trackerId ? found?.address : undefined;
}

const ArScene = observer(({ ar, arButton, theme, lastKnown, unsupported }: ShownScenesProps & { ar: ArOverlay }) => {
  const { augmentationType, arItemId } = ar;
  const isOnTracker = augmentationType === 'image' && !!arItemId;
  // Called before any return, since hooks must run in the same order in each rendering; without an
  // id it asks for nothing.
  const mindFileUrl = useImageTarget(isOnTracker ? arItemId : undefined);
  const button = { caption: arButton, theme };
  if (augmentationType === 'geo') return <GeoAR arObj={ar} lastKnown={lastKnown} {...button} />;
  if (!isOnTracker || mindFileUrl === 'none') return unsupported;
  // Shows nothing while the address is awaited, so the unsupported node doesn't flash up before
  // the button.
  return mindFileUrl && <ImageTargetAR arObj={{ ...ar, mindFileUrl }} {...button} />;
});

/** The buttons to the scenes of an assignment or message: through the camera, or all around. */
export const ShownScenes = observer(({ ar, vr, vrButton, ...scene }: ShownScenesProps) => (
  <>
    {ar && <ArScene ar={ar} {...scene} />}
    {vr && <VR vrObj={vr} caption={vrButton} theme={scene.theme} />}
  </>
));
