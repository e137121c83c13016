/*
 * Shows AR content from a scanned code in one of three viewers, each behind a dynamic import with
 * a loader in its place meanwhile. The type decides first: 'geo' goes to GeoAR, and an image goes
 * to ImageTargetAR or, without a mindFileUrl, to ARView. All of them get closeHandler, by which
 * the caller takes the view away.
 */
import './ar-test.css';
import { observer } from 'mobx-react-lite';
import { completeTheme } from '#core/fallback-theme.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { playerTheme } from '#ui/current-theme.ts';
import { loadable } from '#ui/loadable.tsx';
import { Button } from '../ui/button.tsx';
import { Loader } from '../ui/loader.tsx';
import { useTheme } from '../ui/theme.ts';
import type { ArTestObject } from './ar-test-code.ts';

const ImageTargetAR = loadable(() => import('#ui/scenes/image-target-ar.tsx'), { waiting: Loader });
const GeoAR = loadable(() => import('#ui/scenes/geo-ar.tsx'), { waiting: Loader });
/**
 * The module exports ARView by name, so it is wrapped as a default export, the shape that the
 * other two imports have.
 */
const ARView = loadable(async () => ({ default: (await import('../older/ar-view.tsx')).ARView }), { waiting: Loader });

/** Lets an author try AR content out on a phone that plays no game. */
export default observer(function ArTest({ arObj, closeHandler }: { arObj: ArTestObject; closeHandler(): void }) {
  const theme = useTheme();
  // As a constant, its check below narrows it to a string for ImageTargetAR; spreading arObj alone
  // would leave it optional.
  const { mindFileUrl } = arObj;
  const test = { testMode: true, theme, closeHandler };
  return (
    <section className="arTest" style={themeProvider.background(theme)}>
      {arObj.augmentationType === 'geo' ? (
        <GeoAR arObj={arObj} {...test} />
      ) : mindFileUrl ? (
        <ImageTargetAR arObj={{ ...arObj, mindFileUrl }} {...test} />
      ) : (
        <>
          {/* Older codes lack the address of the tracker's file. */}
          <ARView arObj={arObj} theme={completeTheme(playerTheme())} openDirect onCloseCallback={closeHandler} />
          <Button onClick={closeHandler}>{i18n.__('close')}</Button>
        </>
      )}
    </section>
  );
});
