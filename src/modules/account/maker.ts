/** What the application says of its maker. It is set for each deployment, in "deployment.env". */
export const maker = {
  companyName: import.meta.env.VITE_COMPANY_NAME as string,
  appFiling: import.meta.env.VITE_FILING_APP as string,
  siteFiling: import.meta.env.VITE_FILING_SITE as string,
  modelFiling: import.meta.env.VITE_FILING_MODEL as string,
  customerService: import.meta.env.VITE_CUSTOMER_SERVICE as string,
};
