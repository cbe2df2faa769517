export * from './address.ts';
export * from './failures.ts';
export * from './link.ts';
export * from './requests.ts';
export * from './socket.ts';
