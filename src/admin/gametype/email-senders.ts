import { useEffect, useState } from 'react';
import { getFromInfo } from '#model/content/end-of-game-email.ts';
import { publicSettings } from '#platform/shared/settings.ts';

/** The senders that the mail after a game may have. */
export interface EmailSenders {
  emails: readonly string[];
  /** The sender's name unless the author gives another. */
  name?: string;
}

/** The senders that the server offers: none until its answer is here. */
export function useEmailSenders(): EmailSenders {
  const [senders, setSenders] = useState<EmailSenders>({ emails: [] });
  useEffect(() => void getFromInfo(publicSettings().app).then(setSenders, console.warn), []);
  return senders;
}
