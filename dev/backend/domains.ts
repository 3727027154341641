import { accountRoutes, seedAccounts } from './accounts/accounts'
import { staffRoutes } from './accounts/staff'
import { catalogueRoutes } from './catalogue/catalogue'
import { seedCatalogues } from './catalogue/catalogueSeed'
import { categoryRoutes } from './catalogue/categories'
import { priceRoutes } from './catalogue/prices'
import { serviceItemRoutes } from './catalogue/serviceItems'
import { washResourceRoutes } from './catalogue/washResources'
import { conveyorRoutes } from './conveyors/conveyorRoutes'
import { hangingRoutes } from './conveyors/hangingRoutes'
import { seedConveyors } from './conveyors/conveyorSeed'
import { factoryRoutes, seedFactories } from './factories/factories'
import { checkInRoutes } from './factoryFloor/checkIn'
import { seedHotels } from './factoryFloor/floorSeed'
import { outboundRoutes } from './factoryFloor/outboundRoutes'
import { productionRoutes } from './factoryFloor/productionRoutes'
import { factoryReportRoutes } from './factoryFloor/reportRoutes'
import { factoryOrderRoutes } from './factoryOrders/factoryOrderRoutes'
import { seedFactoryOrders } from './factoryOrders/factoryOrderSeed'
import type { Domain } from './frame'
import { knowledgeRoutes, seedKnowledge } from './knowledge/knowledge'
import { knowledgeOrderRoutes, seedKnowledgeOrders } from './knowledge/orders'
import { activityRoutes } from './marketing/activities'
import { seedActivities } from './marketing/activitySeed'
import { contentFileRoutes } from './marketing/contentFiles'
import { promoterRoutes, seedPromoters } from './marketing/promoters'
import { seedMarketingTemplates, templateRoutes } from './marketing/templates'
import { balanceRoutes } from './members/balance'
import { cardRoutes } from './members/cards'
import { couponRoutes } from './members/coupons'
import { levelRoutes } from './members/levels'
import { memberRoutes } from './members/members'
import { seedMembers } from './members/memberSeed'
import { rechargeRoutes } from './members/recharges'
import { messageRoutes, seedMessages } from './messages/messages'
import { seedOperationLog } from './operationLog/logWrite'
import { operationLogRoutes } from './operationLog/operationLog'
import { dashboardRoutes } from './operations/dashboard'
import { reportRoutes } from './operations/reports'
import { seedShifts, shiftRoutes } from './operations/shifts'
import { cancellationRoutes } from './orders/cancellation'
import { holdRoutes } from './orders/holds'
import { orderCreationRoutes } from './orders/orderCreation'
import { orderListRoutes } from './orders/orderList'
import { seedOrders } from './orders/orderSeed'
import { orderSettingsRoutes } from './orders/orderSettings'
import { paymentRoutes } from './orders/payments'
import { pickupRoutes } from './orders/pickup'
import { readyingRoutes } from './orders/readying'
import { garmentPhotoRoutes } from './photos/garmentPhotos'
import { garmentPictureRoutes } from './photos/garmentPictures'
import { pictureRoutes, seedPictures } from './photos/pictures'
import { paymentChannelRoutes, seedPaymentChannel } from './platform/paymentChannel'
import { prepaidAccountRoutes } from './partnerships/accountRoutes'
import { mappingRoutes } from './partnerships/mappingRoutes'
import { partnerRoutes } from './partnerships/partnerRoutes'
import { seedPartnerships, seedRecharges } from './partnerships/partnershipSeed'
import { pricePlanRoutes } from './partnerships/pricePlanRoutes'
import { platformRoutes, seedPlatform } from './platform/platform'
import { printingRoutes, seedPrintLogs } from './printing/printing'
import { seedServiceAccounts, serviceAccountRoutes } from './serviceAccount/serviceAccount'
import { seedSms, smsRoutes } from './serviceAccount/sms'
import { stockRoutes } from './stock/routes'
import { seedStock } from './stock/seed'
import { regionRoutes } from './stores/regions'
import { seedStores, storeRoutes } from './stores/stores'

/** In the order in which they are seeded: later ones need the records of earlier ones. */
export const domains: Domain[] = [
  { seed: seedPlatform, routes: [platformRoutes] },
  { seed: seedPaymentChannel, routes: [paymentChannelRoutes] },
  { seed: seedOperationLog, routes: [operationLogRoutes] },
  { seed: seedAccounts, routes: [accountRoutes, staffRoutes] },
  { seed: seedStores, routes: [storeRoutes, regionRoutes] },
  { seed: seedFactories, routes: [factoryRoutes] },
  { seed: seedPictures, routes: [pictureRoutes, garmentPictureRoutes, garmentPhotoRoutes] },
  {
    seed: seedCatalogues,
    routes: [catalogueRoutes, categoryRoutes, washResourceRoutes, serviceItemRoutes, priceRoutes],
  },
  { seed: seedPartnerships, routes: [partnerRoutes, pricePlanRoutes, mappingRoutes] },
  { seed: seedConveyors, routes: [conveyorRoutes, hangingRoutes] },
  { seed: seedMarketingTemplates, routes: [templateRoutes] },
  { seed: seedActivities, routes: [activityRoutes, contentFileRoutes] },
  { seed: seedPromoters, routes: [promoterRoutes] },
  { seed: seedMembers, routes: [memberRoutes, levelRoutes, balanceRoutes, rechargeRoutes, cardRoutes, couponRoutes] },
  {
    seed: seedOrders,
    routes: [
      orderSettingsRoutes,
      holdRoutes,
      orderCreationRoutes,
      orderListRoutes,
      readyingRoutes,
      pickupRoutes,
      cancellationRoutes,
      paymentRoutes,
    ],
  },
  { seed: seedFactoryOrders, routes: [factoryOrderRoutes] },
  { seed: seedHotels, routes: [checkInRoutes, productionRoutes, outboundRoutes, factoryReportRoutes] },
  { seed: seedShifts, routes: [dashboardRoutes, shiftRoutes, reportRoutes] },
  { seed: seedRecharges, routes: [prepaidAccountRoutes] },
  { seed: seedPrintLogs, routes: [printingRoutes] },
  { seed: seedKnowledge, routes: [knowledgeRoutes] },
  { seed: seedKnowledgeOrders, routes: [knowledgeOrderRoutes] },
  { seed: seedStock, routes: [stockRoutes] },
  { seed: seedServiceAccounts, routes: [serviceAccountRoutes] },
  { seed: seedSms, routes: [smsRoutes] },
  { seed: seedMessages, routes: [messageRoutes] },
]
