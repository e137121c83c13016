import './key-focus.css';

/** Shows the focus to people who move it by keys; on a phone typing alone doesn't count. */
export function followKeys(): void {
  const root = document.documentElement.classList;
  const press = ({ key }: KeyboardEvent) => {
    if (key === 'Tab' || matchMedia('(hover: hover)').matches) root.add('movesFocusByKeys');
  };
  document.addEventListener('keydown', press, { capture: true });
  document.addEventListener('pointerdown', () => root.remove('movesFocusByKeys'), { capture: true });
}
