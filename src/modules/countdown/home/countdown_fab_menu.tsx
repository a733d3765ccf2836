import Add from '@mui/icons-material/Add';
import { observer } from 'mobx-react-lite';
import { type CSSProperties, useEffect, useRef } from 'react';
import { CountdownType, typeLooks } from '@/models/countdown_type';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { EndedByBack } from '@/widgets/navigation/ended_by_back';
import styles from './countdown_fab_menu.module.css';

interface CountdownFabMenuProps {
  isExpanded: boolean;
  onExpandChanged: (isExpanded: boolean) => void;
  onTypeSelected: (type: CountdownType) => void;
}

const { travel, exam, birthday, event, deadline, anniversary, holiday } = CountdownType;

/** The colours belong to the menu alone. */
const layers = [
  {
    radius: 100,
    step: 45,
    types: [
      { type: travel, color: '#10B981' },
      { type: exam, color: '#EF4444' },
      { type: birthday, color: '#F59E0B' },
    ],
  },
  {
    radius: 170,
    step: 30,
    types: [
      { type: event, color: '#3B82F6' },
      { type: deadline, color: '#8B5CF6' },
      { type: anniversary, color: '#EC4899' },
      { type: holiday, color: '#06B6D4' },
    ],
  },
];

/** The round button that fans out the types of countdowns. */
export const CountdownFabMenu = observer(({ isExpanded, onExpandChanged, onTypeSelected }: CountdownFabMenuProps) => {
  useEffect(() => () => onExpandChanged(false), [onExpandChanged]);
  // A double tap would close it at once.
  const guard = useDoubleTapGuard(isExpanded);
  const mainButton = useRef<HTMLButtonElement>(null);
  const end = () => {
    // The type that had the focus takes it no more.
    mainButton.current!.focus({ preventScroll: true });
    onExpandChanged(false);
  };
  return (
    <>
      {isExpanded && <div className={styles.backdrop} onClick={() => onExpandChanged(false)} />}
      {isExpanded && <EndedByBack end={end} />}
      <div
        className={styles.menu}
        data-open={isExpanded || undefined}
        // What the backdrop covers is not reached by Tab either. A touch of the backdrop itself leads to what is around both.
        onBlur={({ currentTarget: menu, relatedTarget: next }) => {
          if (isExpanded && next && !menu.contains(next) && !next.contains(menu)) onExpandChanged(false);
        }}
      >
        <button
          ref={mainButton}
          type="button"
          className={styles.main}
          aria-label={isExpanded ? '关闭' : '添加倒数日'}
          aria-expanded={isExpanded}
          onClickCapture={guard}
          onClick={() => onExpandChanged(!isExpanded)}
        >
          <Add />
        </button>
        {layers.map(({ radius, step, types }) => (
          <div key={radius} className={styles.layer} inert={!isExpanded}>
            {types.map(({ type, color }, place) => (
              <button
                key={type}
                type="button"
                style={{ '--type': color, '--place': place, ...offset(radius, 178 + step * place) } as CSSProperties}
                onClick={() => {
                  onExpandChanged(false);
                  onTypeSelected(type);
                }}
              >
                {typeLooks[type].name}
              </button>
            ))}
          </div>
        ))}
      </div>
    </>
  );
});

/** The angle runs clockwise from the right. */
function offset(radius: number, degrees: number) {
  const angle = (degrees * Math.PI) / 180;
  return { '--x': `${radius * Math.cos(angle)}px`, '--y': `${radius * Math.sin(angle)}px` };
}
