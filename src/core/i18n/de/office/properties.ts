import type { properties as keys } from '#core/i18n/en/office/properties.ts';

export const properties: Record<keyof typeof keys, string> = {
  admin_gametype_properties_remove_error:
    'Diese Eigenschaft wird noch unter „__eventName__“ verwendet, von der Aktion „__actionType__“. Entfernen Sie diese Aktion zuerst.',
  admin_gametype_properties_remove_error_quizmode:
    'Das Quiz von „__eventName__“ ändert diese Eigenschaft noch. Nehmen Sie sie zuerst aus diesem Trigger heraus.',
};
