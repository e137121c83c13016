import './key-focus.css';

/** Shows where the focus is to those who use keys for more than typing: on a phone those that move it. */
export function followKeys(): void {
  const root = document.documentElement.classList;
  const press = ({ key }: KeyboardEvent) => {
    if (key === 'Tab' || matchMedia('(hover: hover)').matches) root.add('movesFocusByKeys');
  };
  document.addEventListener('keydown', press, { capture: true });
  document.addEventListener('pointerdown', () => root.remove('movesFocusByKeys'), { capture: true });
}
