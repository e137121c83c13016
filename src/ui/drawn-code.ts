import encodeQR from 'qr';

/** Pixels of one dot, so that a printed code is sharp. */
const dotSize = 12;

/**
 * A code for phones to scan, as the address of a JPEG picture. It is read even when a third of it is covered, with
 * "medium" a seventh.
 */
export function drawCode(text: string, quality: number, ecc: 'medium' | 'high' = 'high'): string {
  const rows = encodeQR(text, 'raw', { ecc, border: 4 });
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = rows.length * dotSize;
  const pencil = canvas.getContext('2d');
  if (!pencil) return '';
  pencil.fillStyle = '#fff';
  pencil.fillRect(0, 0, canvas.width, canvas.height);
  pencil.fillStyle = '#000';
  for (const [y, row] of rows.entries()) {
    for (const [x, isDark] of row.entries()) if (isDark) pencil.fillRect(x * dotSize, y * dotSize, dotSize, dotSize);
  }
  return canvas.toDataURL('image/jpeg', quality);
}
