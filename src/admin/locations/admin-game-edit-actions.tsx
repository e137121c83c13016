import { observer } from 'mobx-react-lite';
import type { Location } from '#model/places/locations.ts';

export const AdminGameEditActions = observer((_: { location: Location }) => null);
