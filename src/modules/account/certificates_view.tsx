/*
 * Shows a fixed page with the company's name, pictures of its certificates and its filing numbers.
 * The two tables below drive the lists, while the name and numbers come from `maker`. Each picture
 * looks after its own failure to load, so one that is missing leaves the others in place.
 */
import ImageNotSupportedOutlined from '@mui/icons-material/ImageNotSupportedOutlined';
import { useState } from 'react';
import { AppPage } from '@/widgets/app_page';
import { CardStack } from '@/widgets/list_card';
import styles from './certificates_view.module.css';
import { maker } from './maker';

/**
 * `image` is a file name below `/images/certificates/` and also the React key, so it must differ
 * between entries.
 */
const certificates = [
  { title: '营业执照', image: 'business_license.jpg' },
  { title: '电子版权证书', image: 'copyright_certificate-1.jpg' },
  { title: '软件著作权证书', image: 'copyright_certificate-2.jpg' },
];

/**
 * Here the title is the key, so two filings need different titles.
 */
const filings = [
  { title: 'APP备案', number: maker.appFiling },
  { title: 'ICP备案', number: maker.siteFiling },
  { title: '通义千问 | 网信算备', number: maker.modelFiling },
];

/** The maker's name, licences and filing numbers. */
export function CertificatesView() {
  return (
    <AppPage title="相关证照">
      <CardStack>
        <section className={styles.section}>
          <h2>公司信息</h2>
          <p className={styles.company}>{maker.companyName}</p>
        </section>
        {certificates.map(({ title, image }) => (
          <section key={image} className={styles.section}>
            <h2>{title}</h2>
            <CertificateImage title={title} source={`/images/certificates/${image}`} />
          </section>
        ))}
        <section className={styles.section}>
          {filings.map(({ title, number }) => (
            <div key={title} className={styles.filing}>
              <h2>{title}</h2>
              <p>{number}</p>
            </div>
          ))}
        </section>
      </CardStack>
    </AppPage>
  );
}

function CertificateImage({ title, source }: { title: string; source: string }) {
  // Once loading has failed, the placeholder stays until the component is mounted anew, since
  // nothing sets this back to false.
  const [isMissing, setMissing] = useState(false);
  if (!isMissing) return <img src={source} alt={title} onError={() => setMissing(true)} />;
  return (
    <div className={styles.missing}>
      <ImageNotSupportedOutlined fontSize="large" />
      图片暂未上传
    </div>
  );
}
