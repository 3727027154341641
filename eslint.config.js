import { readdirSync } from 'node:fs'
import js from '@eslint/js'
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript'
import importX from 'eslint-plugin-import-x'
import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'

const shared = ['api', 'common', 'core']
const areas = readdirSync('renderer', { withFileTypes: true })
  .filter(folder => folder.isDirectory() && !shared.includes(folder.name))
  .map(({ name }) => name)

/** Imports go downwards: shell → areas → common, api and core → bridge ← main; nothing imports dev. */
const mayNotImport = (files, folders) => ({
  files,
  rules: {
    'no-restricted-imports': [
      'error',
      { patterns: folders.map(folder => ({ regex: `(^|/)${folder}(/|$)`, message: `not from ${files[0]}` })) },
    ],
  },
})
const outside = ['main', 'dev', 'electron']

export default ts.config(
  { ignores: ['build/', 'node_modules/'] },
  js.configs.recommended,
  ts.configs.recommended,
  vue.configs['flat/essential'],
  {
    plugins: { 'import-x': importX },
    // A module that imports a component has it parsed with the module's own options.
    languageOptions: { parserOptions: { parser: ts.parser } },
    settings: {
      'import-x/resolver-next': [
        createTypeScriptImportResolver({
          project: ['tsconfig.json', 'renderer/tsconfig.json'],
          noWarnOnMultipleProjects: true,
        }),
      ],
      'import-x/extensions': ['.ts', '.vue', '.js', '.mjs'],
      'import-x/parsers': { '@typescript-eslint/parser': ['.ts'], 'vue-eslint-parser': ['.vue'] },
    },
    rules: {
      'import-x/no-cycle': ['error', { ignoreExternal: true }],
      'import-x/no-duplicates': 'error',
      '@typescript-eslint/no-explicit-any': 'error',
      '@typescript-eslint/consistent-type-imports': 'error',
      'no-undef': 'off',
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      'prefer-const': 'error',
    },
  },
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: ts.parser } },
    rules: {
      'vue/multi-word-component-names': 'off',
      'vue/block-lang': ['error', { script: { lang: 'ts' } }],
      'vue/component-api-style': ['error', ['script-setup']],
      'vue/no-undef-components': ['error', { ignorePatterns: ['^Router'] }],
      'vue/no-v-html': 'error',
    },
  },
  mayNotImport(['main/**'], ['renderer', 'dev']),
  mayNotImport(['bridge/**'], ['renderer', 'main', 'dev']),
  mayNotImport(['renderer/**'], [...outside, 'shell/.*']),
  mayNotImport(['renderer/shell/**'], outside),
  // Only the folder is meant, not a module of the same name: core has a settings.ts.
  mayNotImport(
    shared.map(folder => `renderer/${folder}/**`),
    [...outside, ...areas.map(area => `${area}/.*`)],
  ),
  {
    files: ['**/*.test.ts', 'e2e/**', 'vite.config.ts', 'renderer/core/routes.ts'],
    rules: { 'no-restricted-imports': 'off', '@typescript-eslint/no-non-null-assertion': 'off' },
  },
)
