import type { Answer } from '#shared/contract/index.ts';
import { t } from '../../../i18n/index.ts';
import { ApiError, apiRequest } from '../../../services/api.ts';
import { pause } from '../../../services/pause.ts';

const CHUNK_BYTES = 8 * 1024 * 1024;
const MOST_FAILURES = 3;
const RETRY_MS = 1500;
const CONFLICT = 409;

/** It would be refused again. A conflict is about the place alone, of which the cloud tells. */
const isFinal = (error: unknown) =>
  error instanceof ApiError && error.status >= 400 && error.status < 500 && error.status !== CONFLICT;

/** Sends a video to the cloud piece by piece, and goes on where a broken line left it. */
export async function uploadVideo(
  file: File,
  onProgress: (progress: number) => void,
): Promise<Answer<'POST /api/relay/videos/:id/done'>> {
  const { upload } = await apiRequest('POST /api/relay/videos', {
    body: { name: file.name, bytes: file.size },
  });
  if (!upload?.id) throw new Error(t("The upload couldn't start."));
  const params = { id: upload.id };
  let offset = Number(upload.received) || 0;
  let failures = 0;

  async function sendPiece() {
    const end = Math.min(offset + CHUNK_BYTES, file.size);
    const { received } = await apiRequest('PUT /api/relay/videos/:id/chunk', {
      params,
      query: { offset },
      rawBody: file.slice(offset, end),
      headers: { 'content-type': 'application/octet-stream' },
    });
    const next = received || end;
    // Or it would be sent for ever.
    if (next <= offset) throw new Error(t('The upload stopped. Try it again.'));
    offset = next;
  }

  while (offset < file.size) {
    try {
      await sendPiece();
      failures = 0;
      onProgress(offset / file.size);
    } catch (error) {
      failures += 1;
      if (isFinal(error) || failures >= MOST_FAILURES) throw error;
      await pause(RETRY_MS * failures);
      const state = await apiRequest('GET /api/relay/videos/:id/upload', { params }).catch(() => null);
      offset = state?.received || offset;
    }
  }
  return apiRequest('POST /api/relay/videos/:id/done', { params });
}
