import { readFileSync } from 'node:fs';
import react from '@vitejs/plugin-react';
import { transform } from 'esbuild';
import type { Plugin as PostcssPlugin } from 'postcss';
import { defineConfig, type Plugin } from 'vite';

interface Modules {
  getModuleInfo(id: string): { importers: readonly string[] } | null;
}

// The account's pages stand beside the players' way into a game, but players don't pass them.
const PLAYERS_DOOR = /src[\\/]player[\\/](login|onboarding)[\\/](?!sign-in|register|booking)/;
const PLAYERS = /src[\\/]player[\\/](?!login[\\/](sign-in|register|booking))/;
const OTHERS = /src[\\/](account|admin|gameleader)[\\/]/;

/** Names the group of the modules that these players' pages use and others too, who needn't load the players' own. */
function sharedBy(players: RegExp, group: string) {
  return (id: string, modules: Modules) => {
    const users = new Set([id]);
    for (const user of users) for (const importer of modules.getModuleInfo(user)?.importers ?? []) users.add(importer);
    return [players, OTHERS].every(folders => [...users].some(user => folders.test(user))) ? group : null;
  };
}

// The oldest browsers that can play: iOS 15.4 runs on each iPhone since 2015. Methods that they lack stand in
// src/older-browsers.ts, and still older ones read why they can't play by public/too-old.js.
const oldestBrowsers = ['safari15.4', 'ios15.4', 'chrome106', 'edge106', 'firefox115'];

const startAgainFile = '<script src="/start-again.js"></script>';

/** What helps when the rest of the page doesn't come has to come with the page itself. */
const startAgain: Plugin = {
  name: 'start-again',
  transformIndexHtml: {
    order: 'post',
    handler: async page => {
      const { code } = await transform(readFileSync('public/start-again.js', 'utf8'), { minify: true, target: 'es5' });
      return page
        .replace(startAgainFile, () => `<script>${code.trim()}</script>`)
        .replace('<link rel="stylesheet"', '<link data-first rel="stylesheet"');
    },
  },
};

/** Chromium before 108 doesn't know the height that a phone's bars leave, and would drop each rule that names it. */
const vhForDvh: PostcssPlugin = {
  postcssPlugin: 'vh-for-dvh',
  OnceExit(page, { AtRule }) {
    page.walkRules(rule => {
      const older = rule.clone({ nodes: [] });
      rule.each(entry => {
        if (entry.type !== 'decl' || !/\ddvh/.test(entry.value)) return;
        older.append(entry.clone({ value: entry.value.replace(/(\d)dvh/g, '$1vh') }));
      });
      if (!older.nodes.length) return;
      const where = new AtRule({ name: 'supports', params: 'not (height: 1dvh)' });
      rule.after(where.append(older));
    });
  },
};

export default defineConfig({
  plugins: [react(), startAgain],
  css: { postcss: { plugins: [vhForDvh] } },
  build: {
    target: oldestBrowsers,
    outDir: 'dist/client',
    // Old files stay for pages that are still open; scripts/build.mjs removes them after some days.
    emptyOutDir: false,
    // The map library alone is larger than the default limit.
    chunkSizeWarningLimit: 1200,
    rolldownOptions: {
      // Each page carries the fixed texts that it shows, and no phone those of the office.
      optimization: { inlineConst: { mode: 'all' } },
      output: {
        // A few files rather than a hundred small ones: on a thin connection each costs a way there and back. What
        // stands first in this list takes first.
        codeSplitting: {
          groups: [
            // Changes seldom: a phone that comes back after an update has it already.
            {
              name: 'foundation',
              test: /node_modules[\\/](react|react-dom|scheduler|mobx|mobx-react-lite)[\\/]/,
            },
            { name: 'start', tags: ['$initial'] },
            { name: sharedBy(PLAYERS_DOOR, 'doorstep'), debugName: 'doorstep' },
            { name: sharedBy(PLAYERS, 'common'), debugName: 'common' },
            // The players' way into a game, and all of their pages within it.
            { name: 'door', test: PLAYERS_DOOR },
            { name: 'play', test: PLAYERS },
          ],
        },
      },
    },
  },
});
