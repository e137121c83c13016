/** The text of the agreement, in which `__customer__` and `__operator__` stand for names. */
interface Agreement {
  title: string;
  parties: string;
  clauses: readonly (readonly [heading: string, text: string])[];
  /** What stands where the customer's or the operator's name isn't known. */
  customer: string;
  operator: string;
}

const en: Agreement = {
  title: 'Data-processing agreement',
  customer: 'the customer',
  operator: 'the operator of this platform',
  parties:
    'This agreement is between __customer__, who decides why and how personal data are used (the controller), and __operator__, who stores and handles these data for the games of the controller (the processor). It follows Article 28 of the General Data Protection Regulation (GDPR).',
  clauses: [
    [
      'Subject and duration',
      'The processor handles personal data to prepare, run and evaluate the games that the controller offers. The agreement holds for as long as the controller uses the platform.',
    ],
    [
      'Whose data, and which',
      'Players: names of players and teams, contact data that the controller asks for, positions during a game, answers, messages, photos and videos. Staff and game leaders of the controller: names, e-mail addresses and login data.',
    ],
    [
      'Instructions',
      'The processor uses the data only as the controller instructs, which includes the settings that the controller makes on the platform, and tells the controller when an instruction seems to break the law.',
    ],
    ['Confidentiality', 'Everybody who works with the data for the processor is bound to secrecy.'],
    [
      'Security',
      'The processor takes suitable technical and organisational measures: encrypted connections, passwords that can’t be read, access for those alone who need it, separate data for each customer, and backups.',
    ],
    [
      'Other processors',
      'The processor may engage others, for example for hosting and e-mail, under the same duties. The controller is told of a change beforehand and may object.',
    ],
    [
      'Rights of the people concerned',
      'The processor helps the controller to answer requests to see, correct, delete or hand over data.',
    ],
    [
      'Data breaches',
      'The processor reports a breach to the controller without delay, at the latest within 48 hours after it was noticed, with all that is known about it.',
    ],
    [
      'Storage and deletion',
      'The data of a played group are deleted half a year after its game day, or after its last play where that is later; contact data go half a year after each team’s last play. Figures without contact data remain for statistics. When the agreement ends, the processor deletes or returns all personal data, unless the law demands that they are kept.',
    ],
    [
      'Checks',
      'The processor gives the controller the information that shows that these duties are met, and supports inspections that are announced in good time.',
    ],
  ],
};

const nl: Agreement = {
  title: 'Verwerkersovereenkomst',
  customer: 'de klant',
  operator: 'de beheerder van dit platform',
  parties:
    'Deze overeenkomst geldt tussen __customer__, die bepaalt waarom en hoe persoonsgegevens worden gebruikt (de verwerkingsverantwoordelijke), en __operator__, die deze gegevens bewaart en verwerkt voor de spellen van de verwerkingsverantwoordelijke (de verwerker). Zij volgt artikel 28 van de Algemene verordening gegevensbescherming (AVG).',
  clauses: [
    [
      'Onderwerp en duur',
      'De verwerker verwerkt persoonsgegevens om de spellen van de verwerkingsverantwoordelijke voor te bereiden, te laten spelen en te evalueren. De overeenkomst geldt zolang de verwerkingsverantwoordelijke het platform gebruikt.',
    ],
    [
      'Van wie, en welke gegevens',
      'Spelers: namen van spelers en teams, contactgegevens waar de verwerkingsverantwoordelijke om vraagt, posities tijdens een spel, antwoorden, berichten, foto’s en video’s. Medewerkers en spelleiders van de verwerkingsverantwoordelijke: namen, e-mailadressen en inloggegevens.',
    ],
    [
      'Instructies',
      'De verwerker gebruikt de gegevens alleen volgens de instructies van de verwerkingsverantwoordelijke, waaronder diens instellingen op het platform, en laat het weten als een instructie in strijd lijkt met de wet.',
    ],
    ['Geheimhouding', 'Iedereen die voor de verwerker met de gegevens werkt, is tot geheimhouding verplicht.'],
    [
      'Beveiliging',
      'De verwerker neemt passende technische en organisatorische maatregelen: versleutelde verbindingen, wachtwoorden die niet te lezen zijn, toegang voor alleen wie die nodig heeft, gescheiden gegevens per klant, en back-ups.',
    ],
    [
      'Andere verwerkers',
      'De verwerker mag anderen inschakelen, bijvoorbeeld voor hosting en e-mail, met dezelfde verplichtingen. De verwerkingsverantwoordelijke hoort vooraf van een wijziging en kan bezwaar maken.',
    ],
    [
      'Rechten van betrokkenen',
      'De verwerker helpt de verwerkingsverantwoordelijke om verzoeken om inzage, correctie, verwijdering of overdracht van gegevens te beantwoorden.',
    ],
    [
      'Datalekken',
      'De verwerker meldt een datalek zonder uitstel aan de verwerkingsverantwoordelijke, uiterlijk binnen 48 uur nadat het is ontdekt, met alles wat erover bekend is.',
    ],
    [
      'Bewaren en verwijderen',
      'De gegevens van een gespeelde groep worden een half jaar na de speeldag verwijderd, of een half jaar nadat er voor het laatst gespeeld is als dat later is; contactgegevens een half jaar nadat het team voor het laatst gespeeld heeft. Cijfers zonder contactgegevens blijven bewaard voor statistieken. Aan het einde van de overeenkomst verwijdert de verwerker alle persoonsgegevens of geeft ze terug, tenzij de wet voorschrijft dat ze bewaard blijven.',
    ],
    [
      'Controle',
      'De verwerker geeft de verwerkingsverantwoordelijke de informatie waaruit blijkt dat deze verplichtingen worden nagekomen, en werkt mee aan inspecties die tijdig zijn aangekondigd.',
    ],
  ],
};

const de: Agreement = {
  title: 'Vertrag zur Auftragsverarbeitung',
  customer: 'dem Kunden',
  operator: 'dem Betreiber dieser Plattform',
  parties:
    'Dieser Vertrag gilt zwischen __customer__ (Verantwortlicher: entscheidet, wozu und wie personenbezogene Daten verwendet werden) und __operator__ (Auftragsverarbeiter: speichert und verarbeitet diese Daten für die Spiele des Verantwortlichen). Er richtet sich nach Artikel 28 der Datenschutz-Grundverordnung (DSGVO).',
  clauses: [
    [
      'Gegenstand und Dauer',
      'Der Auftragsverarbeiter verarbeitet personenbezogene Daten, um die Spiele des Verantwortlichen vorzubereiten, durchzuführen und auszuwerten. Der Vertrag gilt, solange der Verantwortliche die Plattform nutzt.',
    ],
    [
      'Betroffene Personen und Daten',
      'Spieler: Namen von Spielern und Teams, Kontaktdaten, nach denen der Verantwortliche fragt, Positionen während eines Spiels, Antworten, Nachrichten, Fotos und Videos. Mitarbeiter und Spielleiter des Verantwortlichen: Namen, E-Mail-Adressen und Anmeldedaten.',
    ],
    [
      'Weisungen',
      'Der Auftragsverarbeiter verwendet die Daten nur nach Weisung des Verantwortlichen, wozu auch dessen Einstellungen auf der Plattform gehören, und weist ihn darauf hin, wenn eine Weisung gegen das Gesetz zu verstoßen scheint.',
    ],
    [
      'Vertraulichkeit',
      'Wer für den Auftragsverarbeiter mit den Daten arbeitet, ist zur Verschwiegenheit verpflichtet.',
    ],
    [
      'Sicherheit',
      'Der Auftragsverarbeiter trifft geeignete technische und organisatorische Maßnahmen: verschlüsselte Verbindungen, nicht lesbare Passwörter, Zugriff nur für diejenigen, die ihn brauchen, getrennte Daten für jeden Kunden und Sicherungskopien.',
    ],
    [
      'Weitere Auftragsverarbeiter',
      'Der Auftragsverarbeiter darf andere mit denselben Pflichten beauftragen, zum Beispiel für Hosting und E-Mail. Der Verantwortliche erfährt von einer Änderung im Voraus und kann widersprechen.',
    ],
    [
      'Rechte der betroffenen Personen',
      'Der Auftragsverarbeiter hilft dem Verantwortlichen, Anfragen auf Auskunft, Berichtigung, Löschung oder Übertragung von Daten zu beantworten.',
    ],
    [
      'Datenpannen',
      'Der Auftragsverarbeiter meldet dem Verantwortlichen eine Datenpanne unverzüglich, spätestens 48 Stunden nachdem sie bemerkt wurde, mit allem, was darüber bekannt ist.',
    ],
    [
      'Speicherung und Löschung',
      'Die Daten einer gespielten Gruppe werden ein halbes Jahr nach dem Spieltag gelöscht, oder ein halbes Jahr nach dem letzten Spiel, wenn das später ist; Kontaktdaten ein halbes Jahr nach dem letzten Spiel des Teams. Zahlen ohne Kontaktdaten bleiben für Statistiken erhalten. Am Ende des Vertrags löscht der Auftragsverarbeiter alle personenbezogenen Daten oder gibt sie zurück, sofern sie nicht gesetzlich aufzubewahren sind.',
    ],
    [
      'Kontrolle',
      'Der Auftragsverarbeiter gibt dem Verantwortlichen die Informationen, die die Einhaltung dieser Pflichten belegen, und unterstützt rechtzeitig angekündigte Prüfungen.',
    ],
  ],
};

export const agreements: ReadonlyMap<string, Agreement> = new Map(Object.entries({ en, nl, de }));
export const standardAgreement = en;
