import { texts as hosts } from './hosts/index.ts';
import { texts as office } from './office/index.ts';
import { texts as players } from './players/index.ts';
import { texts as server } from './server/index.ts';

export const NL = { ...hosts, ...office, ...players, ...server };
