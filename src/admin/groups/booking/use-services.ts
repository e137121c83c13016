import { useEffect, useState } from 'react';
import { Integrations } from '#model/booking/booking.ts';
import { type Experience, fetchBokunExperiences } from '#model/booking/booking-operations.ts';
import { fetchAllPostmarkTemplates, getPostmarkSettings, type MailTemplate } from '#model/mails/mail-service.ts';
import { pageClient } from '#platform/client/page.ts';
import { isRoot } from '#ui/rights.ts';

async function fetchTemplates(): Promise<MailTemplate[]> {
  const account = await getPostmarkSettings('default');
  return account ? (await fetchAllPostmarkTemplates(account)).data.Templates : [];
}

/** What the customer sells at the booking platform, and the templates of the e-mail service, as soon as they answer. */
export function useServices() {
  const owner = isRoot() ? {} : { userId: pageClient().userId ?? '' };
  const domain = Integrations.live.findOne({ supplier: 'BOKUN', ...owner })?.bokun.domain;
  const [experiences, setExperiences] = useState<readonly Experience[]>([]);
  const [templates, setTemplates] = useState<readonly MailTemplate[]>([]);
  useEffect(() => void fetchTemplates().then(setTemplates, console.warn), []);
  useEffect(() => {
    if (!domain) return;
    fetchBokunExperiences(domain).then(
      ({ data }) => setExperiences(data.data.experiences.edges.map(({ node }) => node)),
      console.warn,
    );
  }, [domain]);
  return { experiences, templates };
}
