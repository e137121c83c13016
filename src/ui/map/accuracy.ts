import { globals } from '#core/globals.ts';

/** Whether a position counts; its accuracy is in metres. */
export const isAccurateEnough = ({ accuracy }: { accuracy?: number }): boolean =>
  globals.DEBUG || (accuracy !== undefined && accuracy < globals.MIN_ACCURACY);
