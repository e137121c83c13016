/*
 * Holds the release notes in all languages of the back office and serves them in the one that is
 * asked for. A request picks one language for the whole answer, and each note is then reduced to
 * its caption and description in it. The order of the list is the order of the answer.
 */
import { type OfficeLanguage, officeLanguages } from '#core/i18n/text-languages.ts';
import { getReleaseUpdates, type ReleaseNote } from './release-notes.ts';

interface WrittenNote extends Pick<ReleaseNote, 'version' | 'breaking'> {
  /**
   * A note that lacks one of the languages does not compile, so the lookup by language below finds
   * a text in each note.
   */
  caption: Record<OfficeLanguage, string>;
  description: Record<OfficeLanguage, string>;
}

/** The latest first. Write a new one for what customers notice, in all languages of the back office. */
const notes: WrittenNote[] = [
  {
    version: '0.1',
    breaking: false,
    caption: { en: 'A fresh start', nl: 'Een frisse start', de: 'Ein neuer Anfang' },
    description: {
      en: `
## Welcome to the back office

- **Game types** hold your games: their triggers, actions and properties.
- **Locations** place a game type on the map. Make a group there for each day that is played.
- **Themes** give your games their colours and fonts.

You’ll read here what is new.`,
      nl: `
## Welkom in de backoffice

- **Speltypes** bevatten je spellen: hun triggers, acties en eigenschappen.
- **Locaties** zetten een speltype op de kaart. Maak er een groep voor elke speeldag.
- **Thema’s** geven je spellen hun kleuren en lettertypes.

Hier lees je voortaan wat er nieuw is.`,
      de: `
## Willkommen im Backoffice

- **Spieltypen** enthalten Ihre Spiele: ihre Trigger, Aktionen und Eigenschaften.
- **Standorte** bringen einen Spieltyp auf die Karte. Legen Sie dort für jeden Spieltag eine Gruppe an.
- **Designs** geben Ihren Spielen Farben und Schriften.

Hier lesen Sie künftig, was es Neues gibt.`,
    },
  },
];

/**
 * Narrows the type too, so that the language can be used as a key of the captions and
 * descriptions.
 */
const isWritten = (language: string): language is OfficeLanguage => officeLanguages.some(one => one === language);

// The descriptions start with a line break in the source; trimming lets the Markdown begin at its
// heading.
getReleaseUpdates.serve(async (_call, wanted) => {
  // The operation takes any short text, so an unknown language such as 'fr' gets English instead
  // of a refusal.
  const language = isWritten(wanted) ? wanted : 'en';
  return notes.map(({ version, breaking, caption, description }) => ({
    version,
    breaking,
    caption: caption[language],
    description: description[language].trim(),
  }));
});
