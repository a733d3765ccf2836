/** Where the phone keeps the student's photos. */
export abstract class PhotoGallery {
  /** Tells where the picture went: a browser can only download it. Throws when it could not be saved. */
  abstract save(image: Blob, name: string): Promise<'gallery' | 'downloads'>;
}

export class BrowserPhotoGallery extends PhotoGallery {
  override async save(image: Blob, name: string): Promise<'downloads'> {
    // A web view ignores download links without a word.
    if (navigator.userAgent.includes('; wv)')) throw new Error('此设备不支持保存图片');
    const link = document.createElement('a');
    link.href = URL.createObjectURL(image);
    link.download = name;
    link.click();
    // The download reads the address after the click has returned, and nothing tells when it is done.
    setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
    return 'downloads';
  }
}
