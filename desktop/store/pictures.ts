import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { OVERLAY_KEYS, PROFILE_KEYS } from '#shared/overlayKeys.ts';
import { isObject, type Members } from '#shared/settings/rules.ts';
import { overlayImages, type PictureFolder } from '../media/index.ts';

const { expand, extract, namesIn, refs } = overlayImages;

/** The settings whose values may hold pictures. */
const pictureKeys = [...OVERLAY_KEYS, ...PROFILE_KEYS];
const GRACE_MS = 30 * 24 * 60 * 60 * 1000;

function changePictures(settings: Members, change: (value: unknown) => unknown): boolean {
  let moved = false;
  for (const name of pictureKeys) {
    if (!Object.hasOwn(settings, name)) continue;
    const next = change(settings[name]);
    if (next === settings[name]) continue;
    settings[name] = next;
    moved = true;
  }
  return moved;
}

/** Moves big pictures out of the given settings into files. Answers whether any moved. */
export const pictureFiles = (settings: unknown, folder: PictureFolder | null): boolean =>
  isObject(settings) && folder !== null && changePictures(settings, value => extract(value, folder.save));

/** A copy of the settings with the pictures back inside. */
export function withPictures<T extends object>(settings: T, folder: PictureFolder | null): T {
  if (!folder) return settings;
  const copy = { ...settings };
  changePictures(copy as Members, value => expand(value, folder.read));
  return copy;
}

/** Every picture that a copy of the config still needs, should the streamer go back to it. */
function namesInBackups(backups: string): string[] {
  const copies = readdirSync(backups).filter(name => name.endsWith('.json'));
  return copies.flatMap(name => namesIn(readFileSync(join(backups, name), 'utf8')));
}

/** Removes the pictures that neither the settings nor any backup have named for a month. */
export function cleanPictures(settings: unknown, folder: PictureFolder, backups: string) {
  const used = refs(settings);
  const idle = folder.list().some(({ name, at }) => !used.has(name) && Date.now() - at >= GRACE_MS);
  // Reading every backup takes a moment, and there is rarely anything to remove.
  if (idle) folder.cleanup(new Set([...used, ...namesInBackups(backups)]), { graceMs: GRACE_MS });
}
