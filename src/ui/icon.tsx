/** Line drawings on a square of 24, in the colour of the text around them. */
const drawings = {
  alert: 'M12 4 2.8 20h18.4L12 4Zm0 6v4.5m0 2.8v.2',
  back: 'm15 5-7 7 7 7',
  check: 'm5 12.5 5 5L19.5 7',
  close: 'm6 6 12 12M18 6 6 18',
  download: 'M12 4v11m-5-4.5 5 5 5-5M5 20h14',
  outside: 'M13 5h6v6M19 5l-9 9M10 5H5v14h14v-5',
  refresh: 'M19.5 12a7.5 7.5 0 1 1-2.2-5.3L20 9.4m0-5.4v5.4h-5.4',
} satisfies Record<string, string>;

export type IconName = keyof typeof drawings;

/** A sign beside a text. Without a text it needs a `label` for those who can't see it. */
export const Icon = ({ name, label, size = '1.25em' }: { name: IconName; label?: string; size?: string | number }) => (
  <svg
    viewBox="0 0 24 24"
    width={size}
    height={size}
    fill="none"
    stroke="currentColor"
    strokeWidth="2"
    strokeLinecap="round"
    strokeLinejoin="round"
    style={{ flex: 'none' }}
    role={label && 'img'}
    aria-label={label}
    aria-hidden={!label}
  >
    <path d={drawings[name]} />
  </svg>
);
