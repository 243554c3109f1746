/*
 * Shows that an empty file loses to the copy in the local storage, while a filled one wins.
 */
import { expect, it, vi } from 'vitest';
import { files } from '@fixtures/settings-files';

vi.mock('@/phone/files', () => import('@fixtures/settings-files'));

it('a file that a full phone has left empty does not undo the choice', async () => {
  localStorage.setItem('brimvelLan', 'de');
  localStorage.setItem('tUnit', 'F');
  files.set('brimvelLan', '').set('tUnit', '').set('currency', 'E');
  // The copies are read while the module loads, so the local storage must be filled before this
  // import.
  const { loadPreferences, preferences } = await import('./preferences');
  await loadPreferences();
  expect(preferences).toMatchObject({ brimvelLan: 'de', tUnit: 'F', currency: 'E' });
  // `tUnit` has an initial value, so its copy is also written back to the file.
  expect(files.get('tUnit')).toBe('F');
});
