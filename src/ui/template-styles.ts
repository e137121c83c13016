import './template.css';
import { colourClassSheet } from '#core/colour-classes.ts';

// The colour classes that themes name are made here, not sent: as a file they would be larger than the table behind them.
const sheet = document.createElement('style');
sheet.textContent = colourClassSheet();
document.head.append(sheet);
