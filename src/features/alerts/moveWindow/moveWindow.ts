import type { MovedWindow } from '#shared/contract/windows.ts';
import { t } from '../../../i18n/index.ts';
import { apiPostWithToast } from '../../../services/api.ts';

/** Its own page comes back once it no longer moves. */
export const moveWindow = (window: MovedWindow, isMoving: boolean) =>
  apiPostWithToast('POST /api/windows/move', {
    body: { window, isMoving },
    failMessage: t("Couldn't move the window"),
  });
