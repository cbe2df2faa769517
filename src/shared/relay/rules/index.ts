/** The check before going live, as far as it doesn't depend on this PC: for the relay, for videos and for the cloud. */
export * from './destinations.ts';
export * from './items.ts';
export * from './platforms.ts';
export * from './videos.ts';
