/*
 * Sets up the upload directive for test videos, capped at 100,000,000 bytes and without meta data.
 */
import { z } from 'zod';
import { uploadDirective } from '#platform/shared/upload-directives.ts';

export const testVideos = uploadDirective('test videos', { maxBytes: 100_000_000, meta: z.undefined() });
