import { ownAccountFields } from '#platform/shared/users.ts';

ownAccountFields.push('groupId', 'credits', 'useCredits', 'adminLanguage');
