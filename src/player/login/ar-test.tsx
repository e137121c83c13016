import './ar-test.css';
import { Suspense } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { readLoginCode } from '#core/login-code.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { ArOverlay } from '#model/content/media.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { loadable } from '#ui/loadable.ts';
import { Button } from '../ui/button.tsx';
import { Loader } from '../ui/loader.tsx';
import { useTheme } from '../ui/theme.ts';

const ImageTargetAR = loadable(() => import('#ui/scenes/image-target-ar.tsx'));
const GeoAR = loadable(() => import('#ui/scenes/geo-ar.tsx'));

/** AR content as its author's test code holds it: with the file of its tracker. */
export type ArTestObject = ArOverlay & { mindFileUrl?: string };

/** The AR content in a scanned code. One that signs somebody in does that alone. */
export function readArTest(scanned: string): ArTestObject | undefined {
  if (readLoginCode(scanned)) return undefined;
  let code: unknown;
  try {
    code = JSON.parse(scanned);
  } catch {
    return undefined;
  }
  if (!isRecord(code)) return undefined;
  const { augmentationType, augmentationUrl, arItemId, arItemName, mindFileUrl } = code;
  const isKnown = augmentationType === 'geo' || (augmentationType === 'image' && arItemId);
  if (!isKnown || typeof augmentationUrl !== 'string') return undefined;
  const text = (value: unknown) => (value === undefined ? undefined : String(value));
  return {
    augmentationType,
    augmentationUrl,
    arItemId: text(arItemId),
    arItemName: text(arItemName),
    mindFileUrl: text(mindFileUrl),
  };
}

/** Lets an author try AR content out on a phone that plays no game. */
export function ArTest({ arObj, closeHandler }: { arObj: ArTestObject; closeHandler(): void }) {
  const theme = useTheme();
  const { mindFileUrl } = arObj;
  const test = { testMode: true, theme, closeHandler };
  return (
    <section className="arTest" style={themeProvider.background(theme)}>
      <Suspense fallback={<Loader />}>
        {arObj.augmentationType === 'geo' ? (
          <GeoAR arObj={arObj} {...test} />
        ) : mindFileUrl ? (
          <ImageTargetAR arObj={{ ...arObj, mindFileUrl }} {...test} />
        ) : (
          <>
            <p role="alert">{i18n.__('player_assignments_ar_not_supported')}</p>
            <Button onClick={closeHandler}>{i18n.__('close')}</Button>
          </>
        )}
      </Suspense>
    </section>
  );
}
