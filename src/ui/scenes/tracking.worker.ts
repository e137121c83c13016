import { type Coloured, greyOf } from '#core/image-targets/grey.ts';
import type { Point } from '#core/image-targets/homography.ts';
import type { ImageTarget } from '#core/image-targets/target.ts';
import { readTargetFile } from '#core/image-targets/target-file.ts';
import { TargetTracker } from '#core/image-targets/target-tracker.ts';

/** First the file of the image target, then frame after frame: one answer each. */
export type Question = { file: Uint8Array } | { frame: Coloured; isFromNewCamera: boolean };
export type Answer = { size: { width: number; height: number } } | { corners: Point[] | undefined } | { failed: true };

let target: ImageTarget | undefined;
let tracker: TargetTracker | undefined;

function answer(question: Question): Answer {
  if ('frame' in question) {
    // The place of the picture for the last camera means nothing any more.
    if (target && question.isFromNewCamera) tracker = new TargetTracker(target);
    return { corners: tracker?.see(greyOf(question.frame)) };
  }
  [target] = readTargetFile(question.file);
  return target ? { size: target.targetImage } : { failed: true };
}

addEventListener('message', ({ data }: MessageEvent<Question>) => postMessage(answer(data)));
