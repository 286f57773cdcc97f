#include "account/player/Countries.h"

#include <algorithm>

namespace ravelo {

namespace {

// Two letters, then three. ISO 3166-1, but for a few that servers have always called otherwise: AN, CK, EU,
// PF, RO and WD.
constexpr std::string_view CODES =
    "AD AND,AE ARE,AF AFG,AG ATG,AL ALB,AM ARM,AN ANG,AO AGO,AR ARG,AT AUT,AU AUS,AW ABW,AZ AZE,BA BIH,"
    "BB BRB,BD BGD,BE BEL,BF BFA,BG BGR,BH BHR,BI BDI,BJ BEN,BN BRN,BO BOL,BR BRA,BS BHS,BT BTN,BW BWA,"
    "BY BLR,BZ BLZ,CA CAN,CD COD,CF CAF,CG COG,CH CHE,CI CIV,CK CHD,CL CHL,CM CMR,CN CHN,CO COL,CR CRI,"
    "CU CUB,CV CPV,CY CYP,CZ CZE,DE DEU,DJ DJI,DK DNK,DM DMA,DO DOM,DZ DZA,EC ECU,EE EST,EG EGY,ER ERI,"
    "ES ESP,ET ETH,EU EU,FI FIN,FJ FJI,FM FSM,FR FRA,GA GAB,GB GBR,GD GRD,GE GEO,GH GHA,GM GMB,GN GIN,"
    "GQ GNQ,GR GRC,GT GTM,GW GNB,GY GUY,HK HKG,HN HND,HR HRV,HT HTI,HU HUN,ID IDN,IE IRL,IL ISR,IN IND,"
    "IQ IRQ,IR IRN,IS ISL,IT ITA,JM JAM,JO JOR,JP JPN,KE KEN,KG KGZ,KH KHM,KI KIR,KM COM,KN KNA,KP PRK,"
    "KR KOR,KW KWT,KZ KAZ,LA LAO,LB LBN,LC LCA,LI LIE,LK LKA,LR LBR,LS LSO,LT LTU,LU LUX,LV LVA,LY LBY,"
    "MA MAR,MC MCO,MD MDA,ME MNE,MG MDG,MH MHL,MK MKD,ML MLI,MM MMR,MN MNG,MO MAC,MR MRT,MT MLT,MU MUS,"
    "MV MDV,MW MWI,MX MEX,MY MYS,MZ MOZ,NA NAM,NE NER,NG NGA,NI NIC,NL NLD,NO NOR,NP NPL,NR NRU,NZ NZL,"
    "OM OMN,PA PAN,PE PER,PF PTF,PH PHL,PK PAK,PL POL,PT PRT,PW PLW,PY PRY,QA QAT,RO ROM,RS SRB,RU RUS,"
    "RW RWA,SA SAU,SB SLB,SC SYC,SD SDN,SE SWE,SG SGP,SI SVN,SK SVK,SL SLE,SM SMR,SN SEN,SO SOM,SR SUR,"
    "ST STP,SV SLV,SY SYR,SZ SWZ,TD TCD,TG TGO,TH THA,TJ TJK,TL TLS,TM TKM,TN TUN,TO TON,TR TUR,TT TTO,"
    "TV TUV,TW TWN,TZ TZA,UA UKR,UG UGA,US USA,UY URY,UZ UZB,VC VCT,VE VEN,VN VNM,VU VUT,WD WDW,WS WSM,"
    "YE YEM,ZA ZAF,ZM ZMB,ZW ZWE,";

static_assert(std::count(CODES.begin(), CODES.end(), ',') == 200);

}  // namespace

std::string_view Countries::ISO2toISO3(std::string_view iso2) {
  if (iso2.size() != 2) return {};
  for (std::size_t place = 0; place < CODES.size(); place = CODES.find(',', place) + 1)
    if (CODES.substr(place, 2) == iso2) return CODES.substr(place + 3, CODES.find(',', place) - place - 3);
  return {};
}

bool Countries::isDefined(std::string_view iso3) {
  if (iso3 == "PUR") return true;
  for (std::size_t place = 0; place < CODES.size(); place = CODES.find(',', place) + 1)
    if (CODES.substr(place + 3, CODES.find(',', place) - place - 3) == iso3) return true;
  return false;
}

}  // namespace ravelo
