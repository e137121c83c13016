import { randomId } from '#platform/shared/ids.ts';

/** What the speech service would answer, for deployments without one: every text becomes a short tone. */
export function standIn(path: string): unknown {
  if (path === 'convert') return { status: 'CREATED', transcriptionId: randomId() };
  if (path.startsWith('articleStatus')) return { converted: true, audioUrl: 'tone.mp3' };
  const kind = path.includes('ultra') ? 'Flute' : 'Whistle';
  return { voices: languages.map(code => ({ value: `${kind}-${code}`, name: kind, languageCode: code, styles })) };
}

const languages = ['nl-NL', 'en-GB', 'de-DE', 'fr-FR', 'es-ES', 'it-IT', 'pt-PT', 'zh-CN'];
const styles = ['cheerful', 'calm'];

export const tone = Buffer.from(
  [
    '/+MYxAANWO5E4VAwAQQI////6CCCCCBgXDQzL5FyLk+kQAVoLgFBhb+AKgeg2fFjFIBqwUoPPJkyYeHgAAAAAGHh6YgpqKAA/+MYxAAMoN5k4YHo',
    'AgJgAB////iF/u6FQ7MtxXNQehPkTFMOgkuEoFoIjKY7jPcBiIDKZcoQQBldjRhwKCAnJMQU1FAwAJCA/+MYxAAMgOZQAdYwAP/////6zVYvACgB',
    'A1EEAuEYDCqBIDByLADHmBAD6bGkDJcSUDD8AkGwoCQEBtZCAQONTEFNRQMACQgA/+MYxAAGINJwGAU6ogKB86CBGrGzNnbxtDw5ObPXjX//////',
    '+fTEFNRQMACQgABAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA/+MYxAANGOY4AAB8gPP3lucdcsoYIYnRQFeYFAA5gIAwkJAh/RjjGOkHAYGoIpgC',
    'AMA0AdBIoG1+BJ93//////0JiCmooAAA/+MYxAAM4OpRAAB6gQQBBxseGrGUUeYwUDkOFgwBAAwLBIwpWU+Ok8wYHUEggMgKzJpcxDlqxgACP8PD',
    'w8AIOkTEFNRQAAAA/+MYxAAMwPI4AAD2Sf4zMzKqqqqFAaaVRqJONJjByAWJy1hji+cYlm38R4ZgZsYrELUvY0mBrkupqa0FBIKCikxBTUUDAAkI',
  ].join(''),
  'base64',
);
