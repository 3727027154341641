/** The signed-in user. */
export interface UserInfo {
  uid: number
  username: string
  real_name: string
  head_img: string
  /** 1: the site's owner account, in a factory site its administrator. */
  is_admin: number
}

export interface SiteInfo {
  site_id: number
  site_name?: string
  site_title?: string
}
