import type { FlashcardModel } from '@/models/flashcard_model';
import { openFullScreenImage } from '@/widgets/images/full_screen_image_view';
import { OptimizedImage } from '@/widgets/images/optimized_image';

interface CardPhotoProps {
  card: FlashcardModel;
  height?: number;
  errorText?: string;
}

/** The photo that a card in a list was made from, whole; a tap shows it over the whole screen. */
export function CardPhoto({ card, height = 180, errorText }: CardPhotoProps) {
  const path = card.getImageFilePath();
  if (!path) return null;
  return (
    <OptimizedImage
      imagePath={path}
      height={height}
      fit="contain"
      errorText={errorText}
      onTap={() => openFullScreenImage(path)}
    />
  );
}
