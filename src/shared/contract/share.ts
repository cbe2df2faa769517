/** Short texts by which streamers hand each other an action, a scene or the look of their chat. */
export const SHARE_TYPES = ['action', 'scene', 'theme'] as const;
export type ShareType = (typeof SHARE_TYPES)[number];

export interface ShareRoutes {
  /** `id` names the action or scene, `name` a theme. */
  'POST /api/share/export': {
    body: { type: ShareType; id?: string; name?: string };
    answer: { ok: true; code: string };
  };
  /** `applied`: how many settings a theme changed. `savedAs`: the file that holds how they were before. */
  'POST /api/share/import': {
    body: { code: string };
    answer: { ok: true; type: ShareType; name: string; applied?: number; savedAs?: string };
  };
}
