import { Uploader } from '#ui/uploads/uploader.ts';
import { tell } from './notices.ts';

/** The players' uploader lives as long as the page: files go on being sent when players look at something else. */
export const uploader = new Uploader(tell);
