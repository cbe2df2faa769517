import type { Query } from '#shared/contract/index.ts';
import { toast } from '../../components/layers/index.ts';
import { t } from '../../i18n/index.ts';
import { apiFile } from '../../services/api.ts';

/** Kept until the browser has surely begun to write the file. */
const KEPT_MS = 60_000;

/** A link would do for a file without keys, but carries no proof that Sendaro's own window asks. */
export async function downloadBackup(query: Query<'GET /api/backup/export'>) {
  try {
    const { name, content } = await apiFile('GET /api/backup/export', { query });
    const link = document.createElement('a');
    link.href = URL.createObjectURL(content);
    link.download = name;
    link.click();
    setTimeout(() => URL.revokeObjectURL(link.href), KEPT_MS);
  } catch (error) {
    toast.error(t('The backup was not saved: {error}', { error: (error as Error).message }));
  }
}
