import { toAsker } from '../server/phones.ts';
import { PICTURES } from '../server/pictures.ts';
import type { Answers } from './answer.ts';

export const inAppImages = {
  /** Only accounts made for it have pictures, as these cover the screen. */
  getImgFileList({ gWcountry }, who) {
    const { files = [], worldFiles = [] } = who.world.pictures.get(who.user._id) ?? {};
    toAsker(who, 'getImgFileList-res', { files, worldFiles, country: gWcountry });
  },

  updateImgFileList({ imgF }, { user }) {
    user.imgF = imgF;
  },

  getImageDetailsUrl({ fileName, lan }, who) {
    const page = fileName.slice(fileName.lastIndexOf('/') + 1).replace('.svg', '');
    toAsker(who, 'getImageDetailsUrl-res', {
      result: 'Success',
      url: `https://www.example.com/news/${page}?lan=${lan}`,
    });
  },

  getTestImgFile(_, who) {
    toAsker(who, 'getTestImgFile-res', { files: [`${PICTURES}test.svg`] });
  },
} satisfies Answers;
