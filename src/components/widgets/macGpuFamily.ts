import { isMac } from '../../services/system.ts';

/** The kind of Mac that the page runs on, or the empty text elsewhere; only the graphics card tells. */
export function macGpuFamily(): 'intel' | 'apple' | '' {
  if (!isMac) return '';
  try {
    const context = document.createElement('canvas').getContext('webgl');
    const unmasked = context?.getExtension('WEBGL_debug_renderer_info')?.UNMASKED_RENDERER_WEBGL;
    const renderer = String(context?.getParameter(unmasked ?? context.RENDERER));
    return /Intel|AMD|Radeon|NVIDIA|GeForce/i.test(renderer) ? 'intel' : 'apple';
  } catch {
    return 'apple';
  }
}
