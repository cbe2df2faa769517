/** Everything that is answered from months of rows, in a thread of its own: only plain values come in and go out. */
export * from './streams/sideQueries.ts';
export * from './streams/timeSpans/index.ts';
export * from './viewers/queries/history.ts';
export * from './viewers/queries/index.ts';
