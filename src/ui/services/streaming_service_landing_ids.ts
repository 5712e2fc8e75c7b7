// By these, tests and logs know the sections of a streaming service's page. A section is named by its key.

export const landingSectionId = (service: string, key: string): string => `${service}_landing_${key}`
export const landingRowId = (key: string): string => `landing_row_${key}`
export const sectionMoreId = (key: string): string => `section_header_more_${key}`
