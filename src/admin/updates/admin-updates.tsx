import { Group, NavLink, Paper, Typography } from '@mantine/core';
import DOMPurify from 'dompurify';
import { marked } from 'marked';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { Page } from '#admin/ui/page.tsx';
import { Section } from '#admin/ui/section.tsx';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { getReleaseUpdates, type ReleaseNote } from '#model/office/release-notes.ts';
import { clientState } from '#platform/client/page.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { Icon } from '#ui/icon.tsx';
import { pathTo } from '#ui/navigation.ts';
import './admin-updates.css';
import { updateSeen } from './update-seen.ts';

/** Release notes without anything that could run; formatting and links stay. */
const safeMarkup = (markdown: string) => DOMPurify.sanitize(marked.parse(markdown, { async: false }));

/** The release notes. Whoever opens them has seen those of this build. */
export default observer(function AdminUpdates() {
  const [notes, setNotes] = useState<ReleaseNote[]>([]);
  const [active, setActive] = useState<string>();
  const language = i18n.getLanguage() ?? 'en';

  useEffect(() => {
    let isOpen = true;
    const show = (found: ReleaseNote[]) => {
      if (!isOpen || !found.length) return;
      setNotes(found);
      clientState.set(updateSeen, publicSettings().build ?? 1);
    };
    getReleaseUpdates(language).then(show, console.warn);
    return () => {
      isOpen = false;
    };
  }, [language]);

  const note = notes.find(({ version }) => version === active) ?? notes[0];
  return (
    <Page title={i18n.__('admin_nav_updates')} back={pathTo('adminMain')}>
      {note && (
        <div className="office-updates">
          <Section title={fixed.updates}>
            <nav>
              {notes.map(({ version, caption, breaking }) => (
                <NavLink
                  key={version}
                  component="button"
                  active={version === note.version}
                  onClick={() => setActive(version)}
                  label={caption}
                  rightSection={
                    breaking && (
                      <Group gap={4}>
                        <Icon name="appStore" label="iOS" />
                        <Icon name="googlePlay" label="Android" />
                      </Group>
                    )
                  }
                />
              ))}
            </nav>
          </Section>
          <Paper component="article" p="lg">
            <Typography>
              {/* biome-ignore lint/security/noDangerouslySetInnerHtml: it has been made safe. */}
              <div dangerouslySetInnerHTML={{ __html: safeMarkup(note.description) }} />
            </Typography>
          </Paper>
        </div>
      )}
    </Page>
  );
});
