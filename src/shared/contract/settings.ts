import type { AppInfo } from './pages.ts';

export interface SettingsRoutes {
  'GET /api/config': { answer: { app: AppInfo; settings: object } };
  'POST /api/settings': { body: object; answer: { ok: true } };
}

export interface SettingsFrames {
  settings: { settings: object };
}
