import type { RouteKey } from '#shared/contract/index.ts';
import { postJson } from '../../../services/api.ts';

type SizeRoute = Extract<RouteKey, `${string}/size`>;

const REST_MS = 80;

/** An open window follows its sliders: to the last size that was asked for. */
export function createResize(route: SizeRoute) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (size: { width: number; height: number }) => {
    clearTimeout(timer);
    timer = setTimeout(() => postJson(route, { body: size }), REST_MS);
  };
}
