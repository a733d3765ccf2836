import styles from './report_letter.module.css';
import type { ReportTexts } from './report_texts';

/** What a session came to, as a letter: on the page and on the shared picture. */
export function ReportLetter({
  texts: { room, results, closing, date },
  motto,
}: {
  texts: ReportTexts;
  motto?: string;
}) {
  return (
    <div className={styles.letter}>
      <img className={styles.logo} src="/images/icon-512.png" alt="" />
      <h1>学习总结</h1>
      <p>{room}</p>
      {results && <p>{results}</p>}
      <p>{closing}</p>
      {motto && <p>{motto}</p>}
      <p className={styles.signature}>
        {date}
        <br />
        晴窗手帐
      </p>
    </div>
  );
}
