/*
 * Checks both ends of a change made through `profileEditor`: a reply replaces the shared `profile`
 * as a whole, while a refusal leaves it alone and only sets `error`.
 */
import { expect, it, vi } from 'vitest';
import { HttpError } from '@/services/http';
import { isConnectedSocialAccount, profile, profileEditor } from './profile';

const server = vi.hoisted(() => ({ send: vi.fn() }));
vi.mock('@/services/http', async (original) => ({ ...(await original<object>()), httpSend: server.send }));

const ann = { firstName: 'Ann', lastName: 'Lee', email: 'ann@example.com', username: 'ann', provider: 'one' };

it("keeps the server's answer as the profile, and tells a refusal", async () => {
  profile.value = { ...ann, additionalProvidersData: { two: {} } };
  const { success, error, updateUserProfile, removeUserSocialAccount } = profileEditor();
  // The reply has no `additionalProvidersData`, so putting it in place of the old profile is what
  // disconnects 'two'.
  server.send.mockResolvedValueOnce(ann);
  await removeUserSocialAccount('two');
  expect(server.send).toHaveBeenCalledWith('DELETE', '/users/accounts?provider=two');
  expect(['one', 'two'].map(isConnectedSocialAccount)).toEqual([true, false]);

  server.send.mockRejectedValueOnce(new HttpError(400, { message: 'Taken' }));
  await updateUserProfile({ ...ann, username: 'bob' });
  // 'ann' and not 'bob': the failed request yields undefined, and `keepAnswer` then falls back to
  // the old profile.
  expect([success.value, error.value, profile.value?.username]).toEqual([false, 'Taken', 'ann']);
});
