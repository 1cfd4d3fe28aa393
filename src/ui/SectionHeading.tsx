import styles from './SectionHeading.module.css'

/** A heading inside a page, behind a short upright line in the accent colors. */
export const SectionHeading = ({ title }: { title: string }) => <h2 className={styles.heading}>{title}</h2>

/** The heading of the form for an emergency contact. */
export const ContactInfoHeader = () => <SectionHeading title="联系人信息" />
