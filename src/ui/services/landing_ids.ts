/** By these, tests and logs know the sections of a streaming service's page. */
export const landingIds = (service: string, sectionKey: string) => ({
  section: `${service}_landing_${sectionKey}`,
  row: `landing_row_${sectionKey}`,
  more: `section_header_more_${sectionKey}`,
})
