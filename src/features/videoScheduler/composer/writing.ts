import { useSyncExternalStore } from 'react';
import type { ScheduledPost } from '#shared/contract/videoScheduler.ts';
import { createSlices } from '../../../live/slice.ts';
import { postToEdit } from '../posts.ts';

export interface Upload {
  state: 'idle' | 'uploading' | 'done' | 'error';
  percent: number;
  name: string;
  size: number;
  error: string;
  /** The app's number of it. */
  jobId: string;
}
export const NO_UPLOAD: Upload = { state: 'idle', percent: 0, name: '', size: 0, error: '', jobId: '' };

/** What stands in the composer. */
export interface Writing {
  /** Tells each opening from the others. */
  opened: number;
  post: ScheduledPost;
  step: number;
  upload: Upload;
}

/** It outlives the page: whoever looks something up on another one finds it as they left it. */
const { writing } = createSlices({ writing: null as Writing | null });
export const useWriting = () => useSyncExternalStore(writing.subscribe, writing.shown);

/** Drafts that were saved before their video was up, by their id. */
const stillUploading = new Map<string, Upload>();

let openings = 0;

/** `stored`: null for a new post. */
export function openComposer(stored: ScheduledPost | null, usualCategory: string) {
  const post = postToEdit(stored, usualCategory);
  const upload = post.videoUrl
    ? { ...NO_UPLOAD, state: 'done' as const }
    : (stillUploading.get(post.id ?? '') ?? NO_UPLOAD);
  openings += 1;
  writing.set({ opened: openings, post, step: 0, upload });
}

export function changeWriting(next: (now: Writing) => Partial<Writing>) {
  const now = writing.now();
  if (now) writing.set({ ...now, ...next(now) });
}
export const changePost = (fields: Partial<ScheduledPost>) =>
  changeWriting(({ post }) => ({ post: { ...post, ...fields } }));

export const closeComposer = () => writing.set(null);
/** Whoever has closed the composer since may be writing the next post. */
export const isStillOpen = ({ opened }: Writing) => writing.now()?.opened === opened;

/** The app gives the post its video once that is up. */
export function noteSaved(id: string, upload: Upload) {
  if (upload.state === 'uploading') stillUploading.set(id, upload);
  else stillUploading.delete(id);
}
