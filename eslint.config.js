import pluginVue from 'eslint-plugin-vue';
import { defineConfigWithVueTs, vueTsConfigs } from '@vue/eslint-config-typescript';
import prettier from 'eslint-config-prettier';

const features = ['auth', 'devices', 'plans', 'watering', 'history', 'alarms', 'options', 'local'];
const room = (name) => [`@/${name}/*`, `@/${name}`, `**/../${name}/*`];

/** Imports point one way: templates → features → app frame → services → i18n, phone, protocol. */
function mayNotImport(files, rooms, message, ignores = []) {
  return {
    files,
    ignores: ['**/*.test.ts', ...ignores],
    rules: { 'no-restricted-imports': ['error', { patterns: [{ group: rooms.flatMap(room), message }] }] },
  };
}

export default defineConfigWithVueTs(
  { ignores: ['dist/**', 'android/**', 'ios/**', 'node_modules/**', 'test-results/**', 'playwright-report/**'] },
  pluginVue.configs['flat/recommended'],
  vueTsConfigs.recommendedTypeChecked,
  {
    rules: {
      'vue/no-v-html': 'error',
      'vue/multi-word-component-names': 'off',
      'vue/no-deprecated-slot-attribute': 'off',
      'vue/require-default-prop': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_' }],
      '@typescript-eslint/no-floating-promises': ['error', { ignoreVoid: true }],
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }],
      'no-restricted-syntax': [
        'error',
        {
          selector: 'AssignmentExpression > MemberExpression.left[property.name="innerHTML"]',
          message: 'Markup goes through the Markup widget.',
        },
      ],
    },
  },
  mayNotImport(
    ['src/protocol/**', 'src/phone/**', 'src/i18n/**'],
    ['services', 'app', 'templates', ...features],
    'A base room imports no room above it.',
  ),
  mayNotImport(
    ['src/services/**'],
    ['app', 'templates', ...features],
    'Services import only i18n, phone and protocol.',
  ),
  mayNotImport(['src/app/**'], ['templates', ...features], 'The frame offers slots; features fill them.', [
    'src/app/server-events.ts',
  ]),
  mayNotImport(
    features.map((name) => `src/${name}/**`),
    ['templates'],
    'Features know no screen: open one by its name in templates/pages.ts.',
  ),
  {
    files: ['cloud/**'],
    rules: {
      'no-restricted-imports': [
        'error',
        {
          patterns: [
            {
              regex: '^@/|/src/(?!protocol/)',
              message: 'The local cloud shares nothing with the app but the protocol.',
            },
          ],
        },
      ],
    },
  },
  { files: ['*.js'], extends: [vueTsConfigs.disableTypeChecked ?? {}] },
  prettier,
);
