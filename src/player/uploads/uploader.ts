import { Uploader } from '#ui/uploads/uploader.ts';
import { tell } from './notices.ts';

/** Lives as long as the page: what is on its way goes on when its players look at something else. */
export const uploader = new Uploader(tell);
