// All that the server adds to the data model: hooks, bodies of operations, publications, jobs and downloads.
import './hooks.server.ts';
import './content/action-operations.ts';
import './office/themes.server.ts';
