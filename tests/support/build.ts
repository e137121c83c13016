export { buildIfChanged as default } from '../../scripts/build.mjs';
