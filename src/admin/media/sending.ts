import { observable, runInAction } from 'mobx';
import { useState } from 'react';
import type { z } from 'zod';
import { holdPage } from '#platform/client/held-page.ts';
import { Upload } from '#platform/client/upload.ts';
import type { UploadDirective } from '#platform/shared/upload-directives.ts';

/** Sends files side by side. `progress` is that of all together, from 0 to 1; nothing while none is on its way. */
export function useSending<Meta extends z.ZodType>(directive: UploadDirective<Meta>) {
  const [running] = useState(() => observable.array<Upload<Meta>>([], { deep: false }));
  const send = async (file: File, meta: z.input<Meta>): Promise<string> => {
    const upload = new Upload(directive, meta);
    runInAction(() => running.push(upload));
    try {
      return await holdPage(upload.send(file));
    } finally {
      runInAction(() => running.remove(upload));
    }
  };
  const sent = running.reduce((sum, { progress = 0 }) => sum + progress, 0);
  return { send, progress: running.length ? sent / running.length : undefined };
}
