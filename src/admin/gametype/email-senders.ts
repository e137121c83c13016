import { useEffect, useState } from 'react';
import { getFromInfo } from '#model/content/end-of-game-email.ts';
import { publicSettings } from '#platform/shared/settings.ts';

/** From whom the mail after a game may come. */
export interface EmailSenders {
  emails: readonly string[];
  /** The sender's name unless the author gives another. */
  name?: string;
}

/** Empty until the answer is here, and without one. */
export function useEmailSenders(): EmailSenders {
  const [senders, setSenders] = useState<EmailSenders>({ emails: [] });
  useEffect(() => void getFromInfo(publicSettings().app).then(setSenders, console.warn), []);
  return senders;
}
