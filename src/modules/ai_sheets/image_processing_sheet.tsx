/*
 * Shows the sheet where pictures, subject and instruction of one question are put together. Each
 * opened sheet has one `ImageProcessing` that the observer components read and whose methods they
 * call on taps, so a change there redraws them. Every new context goes out through
 * `options.onChange` while the sheet is open, and the confirm button closes the sheet with that
 * same context as its result.
 */
import AutoAwesome from '@mui/icons-material/AutoAwesome';
import Close from '@mui/icons-material/Close';
import PhotoCameraOutlined from '@mui/icons-material/PhotoCameraOutlined';
import PhotoLibraryOutlined from '@mui/icons-material/PhotoLibraryOutlined';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import TextField from '@mui/material/TextField';
import { autorun } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { KeyboardInsets } from '@/platform/keyboard_insets';
import { ChoiceChips } from '@/widgets/chips';
import { LeftNotice } from '@/widgets/draft_notice';
import { useService } from '@/widgets/navigation/page_context';
import { SheetHeader } from '@/widgets/sheet_header';
import { ImageProcessing, type ImageProcessingOptions, type ProcessingContext } from './image_processing';
import styles from './image_processing_sheet.module.css';
import { ImageTile } from './image_tile';

/**
 * Lets the student complete a photographed question before the model gets it. The sheet's result is undefined when
 * they back out.
 */
export function openImageProcessing(options: ImageProcessingOptions): OverlayHandle<ProcessingContext> {
  return navigator.sheet<ProcessingContext>((sheet) => <ImageProcessingSheet sheet={sheet} options={options} />, {
    label: options.title,
  });
}

interface ImageProcessingSheetProps {
  /**
   * Closed with a context on confirming, and without one when the student gives up the question in
   * `LeftNotice`.
   */
  sheet: OverlayHandle<ProcessingContext>;
  options: ImageProcessingOptions;
}

const ImageProcessingSheet = observer(({ sheet, options }: ImageProcessingSheetProps) => {
  // The initialiser function runs only at the first render, so later renders keep what the student
  // has entered; other `options` would not reset it.
  const [input] = useState(() => new ImageProcessing(options));
  const keyboard = useService(KeyboardInsets);
  // The autorun reports the starting context at once, then again after each change of pictures,
  // subject or prompt. The effect returns its disposer, so the reports end when the sheet
  // unmounts.
  useEffect(() => autorun(() => options.onChange(input.context)), [input, options]);
  // `|| undefined` drops the attribute while the keyboard is hidden; a plain false would be
  // written out as "false" and still match a selector that asks only for its presence.
  return (
    <div className={styles.sheet} data-typing={keyboard.isVisible || undefined}>
      <SheetHeader title={options.title} sheet={sheet} />
      {options.left && <LeftNotice draft={options.left} onGiveUp={() => sheet.close()} />}
      <div className={styles.body}>
        <Images input={input} />
        <h3 className={styles.heading}>请选择学科（可不选）</h3>
        <ChoiceChips
          choices={[null, ...input.subjects]}
          chosen={input.subject}
          label={(subject) => subject ?? '不限'}
          onTap={input.toggleSubject}
        />
        {options.showPromptInput && <Prompt input={input} />}
      </div>
      <footer className={styles.footer}>
        <Button
          fullWidth
          size="large"
          variant="contained"
          startIcon={<AutoAwesome />}
          onClick={() => sheet.close(input.context)}
        >
          {options.confirmText}
        </Button>
      </footer>
    </div>
  );
});

/**
 * The model's limits decide which buttons appear: one picture can be added to but not removed, two
 * allow both, three only removal, and `readOnlyImages` neither. The path is key and target of
 * removal at once.
 */
const Images = observer(({ input }: { input: ImageProcessing }) => (
  <>
    <div className={styles.images} data-count={input.images.length}>
      {input.images.map((image, index) => (
        <ImageTile
          key={image}
          image={image}
          label={`图片${index + 1}`}
          onRemove={input.canRemove ? () => input.removeImage(image) : undefined}
        />
      ))}
    </div>
    {input.canAdd && (
      <div className={styles.adding}>
        <span>最多支持3张图片</span>
        <Button size="small" startIcon={<PhotoLibraryOutlined />} onClick={() => input.addImage('gallery')}>
          继续添加
        </Button>
        <Button size="small" startIcon={<PhotoCameraOutlined />} onClick={() => input.addImage('camera')}>
          继续拍照
        </Button>
      </div>
    )}
  </>
));

/**
 * Chips and text field share `input.prompt`: a tapped chip fills the field, and editing that text
 * by one character releases the chip, as the strings no longer match. The subject as key remounts
 * the row when the labels change with it, so it starts unscrolled.
 */
const Prompt = observer(({ input }: { input: ImageProcessing }) => (
  <>
    <h3 className={styles.heading}>提示词（可不填）</h3>
    <ChoiceChips
      key={input.subject}
      choices={input.promptLabels}
      chosen={input.prompt}
      label={(text) => text}
      onTap={input.togglePromptLabel}
    />
    <div className={styles.prompt}>
      <TextField
        fullWidth
        multiline
        maxRows={2}
        size="small"
        placeholder="点击模板或输入自定义提示词..."
        value={input.prompt}
        onChange={(event) => input.setPrompt(event.target.value)}
        slotProps={{
          htmlInput: { 'aria-label': '提示词' },
          input: {
            endAdornment: input.prompt && (
              <IconButton size="small" edge="end" aria-label="清空" onClick={() => input.setPrompt('')}>
                <Close fontSize="small" />
              </IconButton>
            ),
          },
        }}
      />
    </div>
  </>
));
