import { route } from '#platform/server/http.ts';

/** The library's name of a symbol, which authors also write as on web pages: "fa-solid fa-hand-fist". */
function exportOf(name: string): string {
  const words = name.trim().split(/[\s-]+/);
  const own = words.slice(words.lastIndexOf('fa') + 1);
  return `fa${own.map(word => word.charAt(0).toUpperCase() + word.slice(1)).join('')}`;
}

const credit = 'Font Awesome Free, https://fontawesome.com, CC BY 4.0';

/** The drawing of the symbol that an author has named for a button. An unknown name gives the bolt. */
export async function drawSymbol(name: string): Promise<string> {
  const { fas, faBolt } = await import('@fortawesome/free-solid-svg-icons');
  const found = exportOf(name);
  const [width, height, , , path] = ((Object.hasOwn(fas, found) && fas[found]) || faBolt).icon;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}"><!-- ${credit} --><path d="${path}"/></svg>`;
}

// Each symbol has its own address: a phone needs a few, and the whole set is heavy.
route('GET', '/symbols/:name.svg', async ({ params }) => ({
  type: 'image/svg+xml',
  headers: { 'cache-control': 'public, max-age=604800' },
  body: await drawSymbol(params.name ?? ''),
}));
