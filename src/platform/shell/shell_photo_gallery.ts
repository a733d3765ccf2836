/*
 * Saves a picture to the phone's gallery as Base64, the form the plug-in takes; a failed save
 * rejects.
 */
import { toBase64 } from '@/base/base64';
import { PhotoGallery } from '../photo_gallery';
import { phone } from './phone_plugin';

export class ShellPhotoGallery extends PhotoGallery {
  override async save(image: Blob, name: string): Promise<'gallery'> {
    const data = toBase64(new Uint8Array(await image.arrayBuffer()));
    await phone.savePicture({ name, type: image.type, data });
    return 'gallery';
  }
}
