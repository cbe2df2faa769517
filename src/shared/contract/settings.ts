export interface SettingsRoutes {
  'GET /api/config': { answer: { settings: object } };
  'POST /api/settings': { body: object; answer: { ok: true } };
}

export interface SettingsFrames {
  settings: { settings: object };
}
