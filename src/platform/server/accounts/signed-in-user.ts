import { signedInUser } from '#platform/shared/protocol.ts';
import { ownAccountFields, Users } from '#platform/shared/users.ts';
import { publication } from '../publications.ts';

publication(signedInUser, {}, ({ userId }) =>
  userId ? [Users.query({ _id: userId }, { fields: ownAccountFields })] : [],
);
