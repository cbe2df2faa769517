/*
 * Holds the saving flag and the error text for a destination form, and posts the form's patch to
 * the relay. A success hands the returned status to the relay state before onSaved runs.
 */
import { useState } from 'react';
import type { DestinationPatch } from '#shared/contract/relay.ts';
import { apiRequest } from '../../../services/api.ts';
import type { RelayState } from '../state/useRelay.ts';

/** Adds or edits one destination. Why that failed stands beside the form, which stays as it is. */
export function useSaveDestination({ takeStatus }: RelayState, onSaved: () => void) {
  const [isSaving, setSaving] = useState(false);
  const [error, setError] = useState('');

  async function save(destination: DestinationPatch) {
    // A second press while the first request runs is dropped, not queued.
    if (isSaving) return;
    setSaving(true);
    setError('');
    try {
      const { status } = await apiRequest('POST /api/relay/destinations', { body: destination });
      takeStatus(status);
      onSaved();
    } catch (failure) {
      setError((failure as Error).message);
    }
    // Success and failure both get here, as the catch doesn't rethrow.
    setSaving(false);
  }
  return { save, isSaving, error };
}
export type SaveDestination = ReturnType<typeof useSaveDestination>;
