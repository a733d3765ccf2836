import { toBase64 } from '@/base/base64';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { AppFiles } from '@/platform/files';
import { ImageCodec } from '@/platform/image_codec';
import { imageCache } from './image_cache';

const trackedLimit = 30;

/** What the picture-heavy pages do with picture files beside showing them. Paths are those of `AppFiles`. */
export class ImageProcessingUtils {
  static readonly #loadedImagesSet = new Set<string>();

  /** Remembers a shown picture; one too many and all pictures that are not on the screen are given up. */
  static trackLoadedImage(path: string): void {
    ImageProcessingUtils.#loadedImagesSet.add(path);
    if (ImageProcessingUtils.#loadedImagesSet.size > trackedLimit) ImageProcessingUtils.cleanupImageCache();
  }

  static cleanupImageCache(): void {
    log(`🧹 清理部分图片内存缓存，当前缓存数量: ${ImageProcessingUtils.#loadedImagesSet.size}`);
    ImageProcessingUtils.#release();
  }

  static releaseInactiveImages(): void {
    log('🧹 释放非活跃图片资源');
    ImageProcessingUtils.#release();
  }

  static async globalPreloadImage(path: string): Promise<void> {
    await ImageProcessingUtils.#preload(path, '❌ 全局预加载图片失败: ');
  }

  static async preloadImage(path: string): Promise<void> {
    await ImageProcessingUtils.#preload(path, '❌ 预加载图片失败: ');
  }

  /** Width divided by height; null when there is no such picture. */
  static async getImageRatio(path: string): Promise<number | null> {
    try {
      const files = registry.find(AppFiles);
      if (!(await files.exists(path))) return null;
      const { width, height } = await registry.find(ImageCodec).size(await files.blob(path));
      return width / height;
    } catch (error) {
      log('获取图片宽高比失败: ', error);
      return null;
    }
  }

  static async imageToBase64(path: string): Promise<string> {
    try {
      return toBase64(await registry.find(AppFiles).read(path));
    } catch (error) {
      log('图像转BASE64错误: ', error);
      throw error;
    }
  }

  static async #preload(path: string, failure: string): Promise<void> {
    if (!path) return;
    try {
      if (!(await registry.find(AppFiles).exists(path))) return;
      const use = imageCache.use(path);
      await use.url.finally(use.release);
      ImageProcessingUtils.trackLoadedImage(path);
    } catch (error) {
      log(failure, error);
    }
  }

  static #release(): void {
    imageCache.clear();
    ImageProcessingUtils.#loadedImagesSet.clear();
  }
}
