/** Runs in the page: its camera sees a QR code, given as rows of dark and light. */
export function showToCamera(rows: readonly boolean[][]): void {
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 });
  const context = canvas.getContext('2d') as CanvasRenderingContext2D;
  setInterval(() => {
    context.fillStyle = '#fff';
    context.fillRect(0, 0, 640, 480);
    context.fillStyle = '#000';
    rows.forEach((row, y) => {
      row.forEach((isDark, x) => {
        if (isDark) context.fillRect(180 + x * 8, 100 + y * 8, 8, 8);
      });
    });
  }, 50);
  navigator.mediaDevices.getUserMedia = async () => canvas.captureStream();
}
