// All that the server adds to the data model: hooks, bodies of operations, publications, jobs and downloads.
import './hooks.server.ts';
import './content/action-media-operations.ts';
import './content/copying.server.ts';
import './content/email-senders.server.ts';
import './content/export.server.ts';
import './content/game-type-sharing.server.ts';
import './content/import.server.ts';
import './content/property-operations.ts';
import './content/publications.server.ts';
import './content/trigger-operations.ts';
import './content/uploads.server.ts';
import './office/billing-tags.server.ts';
import './office/themes.server.ts';
import './places/copied-triggers.ts';
import './places/locations.server.ts';
