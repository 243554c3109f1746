/** Stands in for the link in tests: `vi.mock('@/services/socket', () => import('./test-socket'))`. */
export const emitted: [command: string, payload: unknown][] = [];

export const linked = { value: true };
export const emit = (command: string, payload: unknown): void => void emitted.push([command, payload]);
export const withdraw = (): void => {};
export const renewLink = (): void => {};
export const connectLink = (): void => {};
