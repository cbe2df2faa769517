import { useState } from 'react';
import type { Told } from '../../../components/controls/index.ts';

/** A request, and what came of it beside its button. */
export function useSaving() {
  const [isSaving, setSaving] = useState(false);
  const [told, setTold] = useState<Told | null>(null);
  return {
    isSaving,
    told,
    tell: setTold,
    /** `run` answers what to say when it worked. */
    async save(run: () => Promise<string>) {
      setSaving(true);
      setTold(null);
      const result = await run().then(
        text => ({ ok: true, text }),
        error => ({ ok: false, text: (error as Error).message }),
      );
      setTold(result);
      setSaving(false);
      return result.ok;
    },
  };
}
