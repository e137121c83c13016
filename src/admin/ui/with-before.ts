import { oneCall, oneConnection } from '#allowances.ts';
import { refuseTooMany } from '#platform/shared/operation.ts';
import { write } from '#platform/shared/wire.ts';

/**
 * The record that a save sends, with the one from which its author began, so that the server keeps what others have
 * saved meanwhile. The largest records go alone: both wouldn't fit into one call.
 */
export function withBefore<Sent extends object, Before extends object>(
  record: Sent,
  before: Before,
): Sent & { before?: Before } {
  const both = { ...record, before };
  try {
    refuseTooMany([both], oneCall.valuesOfAuthors / 2);
  } catch {
    return record;
  }
  return new Blob([write(both)]).size < oneConnection.message / 2 ? both : record;
}
