import { compileTarget } from '#core/image-targets/compile.ts';
import { greyOf } from '#core/image-targets/grey.ts';
import { writeTargetFile } from '#core/image-targets/target-file.ts';

// Compiling runs beside the page, which stays usable meanwhile.
addEventListener('message', ({ data: pictures }: MessageEvent<readonly ImageData[]>) => {
  postMessage(writeTargetFile(pictures.map(picture => compileTarget(greyOf(picture)))));
});
