export { DIALS, GROUPS, KEYS, PLATFORM_NAMES } from './catalog/index.ts';
export * from './drawing.ts';
export { THEME_LIST, themeIdOf } from './keyArt/index.ts';
export { LAYOUTS } from './layouts.ts';
export * from './program.ts';
export * from './runtime/index.ts';
export { readKeySettings } from './sentKeys.ts';
