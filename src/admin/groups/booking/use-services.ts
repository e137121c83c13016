import { useEffect, useState } from 'react';
import { sortedByText } from '#admin/ui/sorted-by-text.ts';
import { Integrations } from '#model/booking/booking.ts';
import { type Experience, fetchBokunExperiences } from '#model/booking/booking-operations.ts';
import { fetchAllPostmarkTemplates, getPostmarkSettings, type MailTemplate } from '#model/mails/mail-service.ts';
import { pageClient } from '#platform/client/page.ts';
import { isRoot } from '#ui/rights.ts';

async function fetchTemplates(): Promise<MailTemplate[]> {
  const account = await getPostmarkSettings('default');
  return account ? (await fetchAllPostmarkTemplates(account)).data.Templates : [];
}

/** The products of one account at the booking platform. */
export interface Offer {
  domain: string;
  experiences: readonly Experience[];
}

/**
 * What is sold at the booking platform, and the templates of the e-mail service, as soon as they answer. The staff see the
 * products of all customers: an account that doesn't answer keeps no other one waiting.
 */
export function useServices() {
  const owner = isRoot() ? {} : { userId: pageClient().userId ?? '' };
  const connected = Integrations.live.find({ supplier: 'BOKUN', ...owner }).map(({ bokun }) => bokun.domain);
  const domains = [...new Set(connected)].sort().join(' ');
  const [offers, setOffers] = useState<readonly Offer[]>([]);
  const [templates, setTemplates] = useState<readonly MailTemplate[]>([]);
  useEffect(() => void fetchTemplates().then(setTemplates, console.warn), []);
  useEffect(() => {
    for (const domain of domains.split(' ').filter(Boolean)) {
      fetchBokunExperiences(domain).then(({ data }) => {
        const offer = { domain, experiences: data.data.experiences.edges.map(({ node }) => node) };
        setOffers(known => sortedByText([...known.filter(one => one.domain !== domain), offer], one => one.domain));
      }, console.warn);
    }
  }, [domains]);
  return { offers, templates };
}
