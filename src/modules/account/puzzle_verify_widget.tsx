/*
 * Shows the puzzle and passes the student's movements to a PuzzleChallenge, which holds the state
 * and judges. The slider's value is the left edge of the piece in the picture's pixels: each
 * change calls slide, and letting go calls release. A solved puzzle is covered with a check mark
 * until the challenge reports it through onResult; a failed one is replaced after the same pause.
 * The picture is drawn from the same challenge, so piece and slider move together.
 */
import BrokenImageOutlined from '@mui/icons-material/BrokenImageOutlined';
import CheckCircle from '@mui/icons-material/CheckCircle';
import Refresh from '@mui/icons-material/Refresh';
import IconButton from '@mui/material/IconButton';
import Slider from '@mui/material/Slider';
import { observer } from 'mobx-react-lite';
import { useEffect, useId, useState } from 'react';
import { PuzzleChallenge, type PuzzleShape, pictureHeight, pictureWidth, sliderEnd } from './puzzle_challenge';
import styles from './puzzle_verify_widget.module.css';

/** The outlines of gap and piece; the last one has a knob on its right side. */
const outlines: Record<PuzzleShape, string> = {
  circle: 'M25 0A25 25 0 0 1 25 50A25 25 0 0 1 25 0Z',
  diamond: 'M25 0L50 25L25 50L0 25Z',
  hexagon: 'M50 25L37.5 46.65L12.5 46.65L0 25L12.5 3.35L37.5 3.35Z',
  classic: 'M0 0H50V12.5A12.5 12.5 0 0 1 50 37.5V50H0Z',
};

/** The slider takes each press of an arrow key for a whole movement, and the piece would be let go at the first one. */
const keySteps = new Set(['keydown', 'change']);

/** A piece of a picture that the student drags into its gap before a code is sent. */
export const PuzzleVerifyWidget = observer(({ onResult }: { onResult: (isSolved: boolean) => void }) => {
  // The challenge keeps the onResult of the first render; a different function passed later is not
  // taken up.
  const [challenge] = useState(() => new PuzzleChallenge(onResult));
  // The returned onClose is the cleanup. It stops the timer, so a widget that is closed during the
  // pause after a release reports nothing.
  useEffect(() => challenge.onClose, [challenge]);
  const isVerified = challenge.state === 'verified';
  // The slider ends at 250 and the gap starts below 230, so it can always be reached. Steps of 2
  // are fine enough for a tolerance of 5: for a gap at 151.3 the position 152 is only 0.7 away.
  // Enter lets the piece go, and a held key counts once.
  return (
    <div className={styles.card}>
      <header className={styles.header}>
        <div>
          <h2>安全验证</h2>
          <p>拖动滑块完成验证</p>
        </div>
        <IconButton className={styles.refresh} aria-label="换一张" disabled={isVerified} onClick={challenge.reset}>
          <Refresh />
        </IconButton>
      </header>
      <div className={styles.area}>
        <PuzzlePicture key={challenge.picture} challenge={challenge} />
        {isVerified && (
          <div className={styles.cover}>
            <CheckCircle />
          </div>
        )}
      </div>
      <div className={styles.bar} data-state={challenge.state}>
        <span className={styles.hint}>{isVerified ? '✓ 验证完成' : '向右滑动完成验证'}</span>
        <span className={styles.keyHint}>按方向键移动，回车键确认</span>
        <Slider
          className={styles.slider}
          classes={{ rail: styles.track, track: styles.track, thumb: styles.thumb }}
          aria-label="拖动滑块完成验证"
          max={sliderEnd}
          step={2}
          shiftStep={20}
          value={challenge.sliderValue}
          onChange={(_event, value) => challenge.slide(value as number)}
          onChangeCommitted={({ type }) => keySteps.has(type) || challenge.release()}
          onKeyDown={({ key, repeat }) => key === 'Enter' && !repeat && challenge.release()}
        />
        {challenge.state !== 'waiting' && (
          <div role="status" className={styles.banner}>
            {isVerified ? '验证成功' : '验证失败'}
          </div>
        )}
      </div>
    </div>
  );
});

/** Everything is drawn in the picture's own pixels, so gap and piece fit on a screen of any width. */
const PuzzlePicture = observer(({ challenge }: { challenge: PuzzleChallenge }) => {
  // The picture is this component's key, so a different one starts again at loading. If a reset
  // draws the same picture, the component and its state stay, which is right because the image is
  // already there.
  const [state, setState] = useState<'loading' | 'ready' | 'failed'>('loading');
  // Ids hold for the whole document, so a fixed one could make the piece use the clip path of
  // another picture.
  const clip = useId();
  const { picture, gapX, gapY, sliderValue } = challenge;
  const outline = outlines[challenge.shape];
  const size = { width: pictureWidth, height: pictureHeight };
  // The piece is the whole picture, shifted back by the gap's position and clipped to the outline.
  // With a gap at 150, 40 and the slider at 0, the picture's point 150, 40 appears at 0, 40; at
  // 150 it lies exactly over its origin. The clip also cuts off the outer half of each stroke, so
  // a width of 4 shows as 2. The piece waits for the loaded image and is left out when loading
  // fails.
  return (
    <>
      {state === 'failed' && <BrokenImageOutlined className={styles.broken} />}
      <svg viewBox={`0 0 ${pictureWidth} ${pictureHeight}`} className={styles.picture} aria-hidden="true">
        {state !== 'failed' && (
          <>
            <image
              href={picture}
              {...size}
              className={styles.background}
              onLoad={() => setState('ready')}
              onError={() => setState('failed')}
            />
            <rect {...size} className={styles.tint} />
          </>
        )}
        <path d={outline} transform={`translate(${gapX} ${gapY})`} className={styles.gap} />
        {state === 'ready' && (
          <g transform={`translate(${sliderValue} ${gapY})`}>
            <clipPath id={clip}>
              <path d={outline} />
            </clipPath>
            <g clipPath={`url(#${clip})`}>
              <image href={picture} {...size} x={-gapX} y={-gapY} />
              <path d={outline} className={styles.edge} stroke="#fff" strokeWidth={4} />
              <path d={outline} className={styles.edge} stroke="rgb(59 130 246 / 0.8)" strokeWidth={2} />
              <path d={outline} className={styles.edge} stroke="rgb(0 0 0 / 0.1)" strokeWidth={1} />
            </g>
          </g>
        )}
      </svg>
    </>
  );
});
