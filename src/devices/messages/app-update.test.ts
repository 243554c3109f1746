import { expect, it } from 'vitest';
import { told } from '@fixtures/pop-ups';
import { askForUpdate } from './app-update';

it.each([
  ['Version 3 < 4 is out.\nGet it!', 'Version 3 < 4 is out.\nGet it!'],
  [
    '<p>A <b>newer</b> app</p><ul><li>Maps</li><li>Frost&nbsp;&amp; rain</li></ul>',
    'A newer app\nMaps\nFrost\u00a0& rain',
  ],
  ['<script>steal()</script><a href="https://evil.example">Sign in</a><br>here', 'Sign in\nhere'],
  ['&lt;img src=x onerror=steal()&gt;', '<img src=x onerror=steal()>'],
])('the note of a newer app is shown as text: %s', (note, text) => {
  void askForUpdate(note, 'Close');
  expect(told()).toBe(text);
});
