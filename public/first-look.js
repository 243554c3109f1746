// Gives the page its look before the first frame; the app takes over in `src/app/screen/appearance.ts` once it runs.
{
  const choice = localStorage.getItem('appearanceTxt') ?? 'F';
  const isDark = choice === 'F' ? matchMedia('(prefers-color-scheme: dark)').matches : choice === 'D';
  document.documentElement.classList.toggle('ion-palette-dark', isDark);
}
