import './key-focus.css';

/** Phones show where the focus is once somebody moves it by the keys of a keyboard. */
export function followKeys(): void {
  const follow = ({ key }: KeyboardEvent) => {
    if (key === 'Tab') document.documentElement.classList.add('movesFocusByKeys');
  };
  document.addEventListener('keydown', follow, { capture: true });
}
