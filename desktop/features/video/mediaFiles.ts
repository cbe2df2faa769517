/*
 * Sorts paths into videos, sounds and everything else by the extension alone, without opening the
 * file, and turns a path into a short title.
 */
import { basename, extname } from 'node:path';
import { msg } from '#shared/msg.ts';

const VIDEOS = ['mp4', 'm4v', 'mov', 'mkv', 'webm', 'flv', 'avi'];
const SONGS = ['mp3', 'm4a', 'aac', 'wav', 'flac', 'ogg', 'opus'];
export const MEDIA_KINDS = [...VIDEOS, ...SONGS];
export const KINDS_IN_WORDS = msg('MP4, MOV, MKV, WebM, FLV or AVI, or sound: MP3, M4A, WAV, FLAC or OGG');

/**
 * extname keeps the dot, so "Clip.MP4" becomes "mp4"; a name without an extension becomes '',
 * which is in neither list.
 */
const kindOf = (path: string) => extname(path).slice(1).toLowerCase();

export const isMedia = (path: string) => MEDIA_KINDS.includes(kindOf(path));
export const isSong = (path: string) => SONGS.includes(kindOf(path));

/** What the streamer knows the file by. */
export const titleOf = (path: string) => basename(path, extname(path)).trim().slice(0, 120);
