import styles from './SectionHeading.module.css'

/** A heading inside a page, behind a short upright line in the accent colors. */
export const SectionHeading = ({ title }: { title: string }) => <h2 className={styles.heading}>{title}</h2>

/** Heads the form for somebody to turn to in an emergency. */
export const ContactInfoHeader = () => <SectionHeading title="联系人信息" />
