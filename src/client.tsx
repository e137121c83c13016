/*
 * Marks the root element as started, then runs either the theme preview, loaded on demand, or the
 * whole app, depending on the path.
 */
import './older-browsers.ts';
import { start } from './app/start.tsx';
import { loadPatiently } from './platform/client/load-patiently.ts';
import { previewPath } from './ui/theme-preview.ts';

// Tells public/start-again.js that the page has started.
document.getElementById('root')?.setAttribute('data-started', '');
if (location.pathname === previewPath)
  void loadPatiently(() => import('./app/preview.tsx')).then(({ startPreview }) => startPreview());
else void start();
