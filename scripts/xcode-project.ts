import { replaced } from './replaced.ts';

// Xcode ships only the files that its project lists. These are entered beside `config.xml`, under IDs of their own.

/** Enters a file that is the same in all languages. */
export function withFile(project: string, name: string): string {
  if (project.includes(name)) return project;
  const forFile = (line: string) =>
    line.replaceAll('config.xml', name).replace(/\b[0-9A-F]{4}([0-9A-F]{20})\b/g, 'FFFF$1');
  return replaced(project, /^.*config\.xml.*\n/gm, (line) => line + forFile(line));
}

/** Enters a file that each language has in a folder of its own, such as `de.lproj`. */
export function withTranslations(project: string, name: string, languages: readonly string[]): string {
  if (project.includes(name)) return project;
  const id = (number: number) => `FFFE${String(number).padStart(20, '0')}`;
  const built = `${id(0)} /* ${name} in Resources */`;
  const group = `${id(1)} /* ${name} */`;
  const files = languages.map((language, index) => ({ language, file: `${id(index + 2)} /* ${language} */` }));
  const children = files.map(({ file }) => `${file}, `).join('');

  const sections = {
    PBXBuildFile: [`${built} = {isa = PBXBuildFile; fileRef = ${group}; };`],
    PBXFileReference: files.map(
      ({ language, file }) =>
        `${file} = {isa = PBXFileReference; lastKnownFileType = text.plist.strings; name = "${language}"; path = "${language}.lproj/${name}"; sourceTree = "<group>"; };`,
    ),
    PBXVariantGroup: [
      `${group} = {isa = PBXVariantGroup; children = (${children}); name = ${name}; sourceTree = "<group>"; };`,
    ],
  };
  // Xcode's new projects list English already.
  const regions = languages.filter((language) => language !== 'en').map((language) => `\t\t\t\t"${language}",\n`);
  const places: [what: string | RegExp, by: string][] = [
    ...Object.entries(sections).map(([section, lines]): [string, string] => {
      const end = `/* End ${section} section`;
      return [end, lines.map((line) => `\t\t${line}\n`).join('') + end];
    }),
    [/^(\t*).*config\.xml \*\/,\n/m, `$&$1${group},\n`],
    [/^(\t*).*config\.xml in Resources \*\/,\n/m, `$&$1${built},\n`],
    ['knownRegions = (\n', `$&${regions.join('')}`],
  ];
  return places.reduce((text, [what, by]) => replaced(text, what, by), project);
}
