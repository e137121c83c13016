import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';

const flakes = 220;
/** Milliseconds between two frames: snow needs no more, and phones last longer outside. */
const millisecondsAFrame = 33;

interface Flake {
  /** The flake's place, as parts of the screen's width and height. */
  x: number;
  y: number;
  radius: number;
  /** Pixels that the flake falls in a second. */
  fall: number;
  /** The phase of its swaying. */
  phase: number;
}

const newFlake = (): Flake => {
  const nearness = Math.random();
  return {
    x: Math.random(),
    y: Math.random(),
    radius: 1 + 3 * nearness ** 2,
    fall: 30 + 60 * nearness,
    phase: Math.random() * 2 * Math.PI,
  };
};

/** Snow over everything, that lets every touch through. */
export const Snowflakes = observer(() => {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    const snow = Array.from({ length: flakes }, newFlake);
    // For people who ask for calm the snow stands still in the air.
    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
    let last = performance.now();
    let frame = 0;
    const draw = (now: number) => {
      if (!isStill) frame = requestAnimationFrame(draw);
      if (now - last < millisecondsAFrame && !isStill) return;
      // After a pause the snow goes on where it was.
      const seconds = Math.min(0.1, (now - last) / 1000);
      last = now;
      const [width, height] = [window.innerWidth, window.innerHeight];
      const { canvas: sky } = context;
      if (sky.width !== width || sky.height !== height) Object.assign(sky, { width, height });
      context.clearRect(0, 0, width, height);
      for (const flake of snow) {
        flake.y = (flake.y + (flake.fall * seconds) / height) % 1;
        flake.phase += seconds;
      }
      const paint = (colour: string, rim: number) => {
        context.fillStyle = colour;
        context.beginPath();
        for (const flake of snow) {
          const x = flake.x * width + 12 * Math.sin(flake.phase);
          const y = flake.y * (height + 20) - 10;
          context.moveTo(x + flake.radius + rim, y);
          context.arc(x, y, flake.radius + rim, 0, 2 * Math.PI);
        }
        context.fill();
      };
      // The shadows are drawn as flakes: the canvas's own are dear, and on a slow machine they cover everything.
      paint('rgb(0 0 0 / 18%)', 0.75);
      paint('#fff', 0);
    };
    draw(last);
    return () => cancelAnimationFrame(frame);
  }, []);
  return <canvas ref={canvas} className="snowflakes" />;
});
