import { defineConfigWithVueTs, vueTsConfigs } from '@vue/eslint-config-typescript';
import prettier from 'eslint-config-prettier';
import perfectionist from 'eslint-plugin-perfectionist';
import pluginVue from 'eslint-plugin-vue';

/** The rooms of `src/` from the bottom up. Each imports only from those before it; files in `src/` itself join them. */
const rooms = [
  ...['protocol', 'phone', 'i18n', 'services', 'app'],
  ...['auth', 'devices', 'plans', 'alarms', 'watering', 'history', 'options', 'local'],
  'templates',
];

const importsPointOneWay = rooms.map((room, index) => ({
  files: [`src/${room}/**`],
  ignores: ['**/*.test.ts'],
  rules: {
    'no-restricted-imports': [
      'error',
      {
        patterns: [
          {
            regex: `^@/(?!(${rooms.slice(0, index + 1).join('|')})(/|$))`,
            message: `It stands above "${room}". Move down what both need, or offer a slot that it fills.`,
          },
          { regex: '^\\.\\./(?!.*\\.json$)', message: 'Name another folder by "@/", so that its room can be checked.' },
        ],
      },
    ],
  },
}));

/** `npm run lint -- --fix` sorts them. */
const sortedImports = {
  plugins: { perfectionist },
  settings: { perfectionist: { type: 'natural' } },
  rules: {
    'no-duplicate-imports': 'error',
    'perfectionist/sort-named-imports': ['error', { groups: ['value-import', 'type-import'] }],
    'perfectionist/sort-imports': [
      'error',
      {
        newlinesBetween: 0,
        internalPattern: ['^@/'],
        customGroups: [{ groupName: 'fixtures', elementNamePattern: '^@fixtures/' }],
        groups: ['builtin', 'external', 'fixtures', 'internal', ['parent', 'sibling', 'index'], 'side-effect'],
      },
    ],
  },
};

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
        {
          selector: 'ObjectExpression > SpreadElement > ObjectExpression',
          message: 'Write the fields flat: in here no type notices a misspelt one.',
        },
      ],
    },
  },
  importsPointOneWay,
  sortedImports,
  {
    files: ['src/**'],
    ignores: ['**/*.test.ts', 'src/phone/memory.ts', 'src/protocol/change.ts'],
    rules: {
      'no-restricted-properties': [
        'error',
        { object: 'localStorage', property: 'setItem', message: 'It fails on a full phone. Use `remember`.' },
        { object: 'Object', property: 'assign', message: 'It takes any field and value. Use `change`.' },
      ],
    },
  },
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
