import { clientState } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import type { ExamplePage } from '#ui/theme-preview.ts';

/** The page that the preview of a theme shows. */
export const currentExamplePage = stateKey<ExamplePage>('currentExamplePage', { initial: 'main' });

export const openPage = (page: ExamplePage): void => clientState.set(currentExamplePage, page);
