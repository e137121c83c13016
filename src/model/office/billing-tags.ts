import { serverStep } from '#platform/shared/server-step.ts';

/**
 * The id of the billing tag for what a form holds: the id of a tag, or the name of a new one. When the staff save a
 * customer's record, they name the partition of that customer, who gets the tag.
 */
export const billingTagOf = serverStep<[typed: string, customer?: string], string>('billingTagOf');
