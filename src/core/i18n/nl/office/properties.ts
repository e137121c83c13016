import type { properties as keys } from '#core/i18n/en/office/properties.ts';

export const properties: Record<keyof typeof keys, string> = {
  admin_gametype_properties_remove_error:
    'Deze eigenschap wordt nog gebruikt onder ‘__eventName__’, door de actie ‘__actionType__’. Verwijder die actie eerst.',
  admin_gametype_properties_remove_error_quizmode:
    'De quiz van ‘__eventName__’ wijzigt deze eigenschap nog. Haal haar eerst uit die trigger.',
};
