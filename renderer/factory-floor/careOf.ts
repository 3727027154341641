interface Care {
  wash_method_name?: string
  service_level_name?: string
}

export const careOf = ({ wash_method_name, service_level_name }: Care) =>
  [wash_method_name, service_level_name].filter(Boolean).join(' / ')
