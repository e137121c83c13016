import './older-browsers.ts';
import { start } from './app/start.tsx';
import { previewPath } from './ui/theme-preview.ts';

// What public/start-again.js looks for.
document.getElementById('root')?.setAttribute('data-started', '');
if (location.pathname === previewPath) void import('./app/preview.tsx').then(({ startPreview }) => startPreview());
else void start();
