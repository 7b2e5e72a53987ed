// Describes the abilities of a driver as XML, from a long table of questions with the names of their answers.

#include "base/xml/xml_string.h"

#include <span>

#include "odbc/context.h"

namespace client {

namespace {

struct S_InfoName
{
    const char16_t* name;
    int64_t value;
};

enum class Kind : uint8_t { Text, Short, Long };

struct S_InfoItem
{
    const char16_t* name;
    SQLUSMALLINT type;
    Kind kind;
    std::span<const S_InfoName> names = {};
    bool isChoice = false; // the value is one of the names, not a set of bits
};

// The names of the standard's constants, without their prefix "SQL_".
#define ITEM(constant) u"" #constant, SQL_##constant

constexpr S_InfoName kAggregateFunctions[] = {{ITEM(AF_AVG)}, {ITEM(AF_COUNT)},    {ITEM(AF_MAX)}, {ITEM(AF_MIN)},
                                              {ITEM(AF_SUM)}, {ITEM(AF_DISTINCT)}, {ITEM(AF_ALL)}};
constexpr S_InfoName kAlterDomain[] = {{ITEM(AD_CONSTRAINT_NAME_DEFINITION)},
                                       {ITEM(AD_ADD_DOMAIN_CONSTRAINT)},
                                       {ITEM(AD_DROP_DOMAIN_CONSTRAINT)},
                                       {ITEM(AD_ADD_DOMAIN_DEFAULT)},
                                       {ITEM(AD_DROP_DOMAIN_DEFAULT)},
                                       {ITEM(AD_ADD_CONSTRAINT_INITIALLY_DEFERRED)},
                                       {ITEM(AD_ADD_CONSTRAINT_INITIALLY_IMMEDIATE)},
                                       {ITEM(AD_ADD_CONSTRAINT_DEFERRABLE)},
                                       {ITEM(AD_ADD_CONSTRAINT_NON_DEFERRABLE)}};
constexpr S_InfoName kAlterTable[] = {{ITEM(AT_ADD_COLUMN)},
                                      {ITEM(AT_DROP_COLUMN)},
                                      {ITEM(AT_ADD_CONSTRAINT)},
                                      {ITEM(AT_ADD_COLUMN_SINGLE)},
                                      {ITEM(AT_ADD_COLUMN_DEFAULT)},
                                      {ITEM(AT_ADD_COLUMN_COLLATION)},
                                      {ITEM(AT_SET_COLUMN_DEFAULT)},
                                      {ITEM(AT_DROP_COLUMN_DEFAULT)},
                                      {ITEM(AT_DROP_COLUMN_CASCADE)},
                                      {ITEM(AT_DROP_COLUMN_RESTRICT)},
                                      {ITEM(AT_ADD_TABLE_CONSTRAINT)},
                                      {ITEM(AT_DROP_TABLE_CONSTRAINT_CASCADE)},
                                      {ITEM(AT_DROP_TABLE_CONSTRAINT_RESTRICT)},
                                      {ITEM(AT_CONSTRAINT_NAME_DEFINITION)},
                                      {ITEM(AT_CONSTRAINT_INITIALLY_DEFERRED)},
                                      {ITEM(AT_CONSTRAINT_INITIALLY_IMMEDIATE)},
                                      {ITEM(AT_CONSTRAINT_DEFERRABLE)},
                                      {ITEM(AT_CONSTRAINT_NON_DEFERRABLE)}};
constexpr S_InfoName kAsyncMode[] = {{ITEM(AM_NONE)}, {ITEM(AM_CONNECTION)}, {ITEM(AM_STATEMENT)}};
constexpr S_InfoName kBatchRowCount[] = {{ITEM(BRC_PROCEDURES)}, {ITEM(BRC_EXPLICIT)}, {ITEM(BRC_ROLLED_UP)}};
constexpr S_InfoName kBatchSupport[] = {
    {ITEM(BS_SELECT_EXPLICIT)}, {ITEM(BS_ROW_COUNT_EXPLICIT)}, {ITEM(BS_SELECT_PROC)}, {ITEM(BS_ROW_COUNT_PROC)}};
constexpr S_InfoName kBookmarkPersistence[] = {{ITEM(BP_CLOSE)},       {ITEM(BP_DELETE)}, {ITEM(BP_DROP)},
                                               {ITEM(BP_TRANSACTION)}, {ITEM(BP_UPDATE)}, {ITEM(BP_OTHER_HSTMT)},
                                               {ITEM(BP_SCROLL)}};
constexpr S_InfoName kCatalogLocation[] = {{ITEM(CL_START)}, {ITEM(CL_END)}};
constexpr S_InfoName kCatalogUsage[] = {{ITEM(CU_DML_STATEMENTS)},
                                        {ITEM(CU_PROCEDURE_INVOCATION)},
                                        {ITEM(CU_TABLE_DEFINITION)},
                                        {ITEM(CU_INDEX_DEFINITION)},
                                        {ITEM(CU_PRIVILEGE_DEFINITION)}};
constexpr S_InfoName kConcatNullBehavior[] = {{ITEM(CB_NULL)}, {ITEM(CB_NON_NULL)}};
constexpr S_InfoName kConversions[] = {{ITEM(CVT_CHAR)},
                                       {ITEM(CVT_NUMERIC)},
                                       {ITEM(CVT_DECIMAL)},
                                       {ITEM(CVT_INTEGER)},
                                       {ITEM(CVT_SMALLINT)},
                                       {ITEM(CVT_FLOAT)},
                                       {ITEM(CVT_REAL)},
                                       {ITEM(CVT_DOUBLE)},
                                       {ITEM(CVT_VARCHAR)},
                                       {ITEM(CVT_LONGVARCHAR)},
                                       {ITEM(CVT_BINARY)},
                                       {ITEM(CVT_VARBINARY)},
                                       {ITEM(CVT_BIT)},
                                       {ITEM(CVT_TINYINT)},
                                       {ITEM(CVT_BIGINT)},
                                       {ITEM(CVT_DATE)},
                                       {ITEM(CVT_TIME)},
                                       {ITEM(CVT_TIMESTAMP)},
                                       {ITEM(CVT_LONGVARBINARY)},
                                       {ITEM(CVT_INTERVAL_YEAR_MONTH)},
                                       {ITEM(CVT_INTERVAL_DAY_TIME)},
                                       {ITEM(CVT_WCHAR)},
                                       {ITEM(CVT_WLONGVARCHAR)},
                                       {ITEM(CVT_WVARCHAR)},
                                       {ITEM(CVT_GUID)}};
constexpr S_InfoName kConvertFunctions[] = {{ITEM(FN_CVT_CONVERT)}, {ITEM(FN_CVT_CAST)}};
constexpr S_InfoName kCorrelationName[] = {{ITEM(CN_NONE)}, {ITEM(CN_DIFFERENT)}, {ITEM(CN_ANY)}};
constexpr S_InfoName kCreateAssertion[] = {{ITEM(CA_CREATE_ASSERTION)},
                                           {ITEM(CA_CONSTRAINT_INITIALLY_DEFERRED)},
                                           {ITEM(CA_CONSTRAINT_INITIALLY_IMMEDIATE)},
                                           {ITEM(CA_CONSTRAINT_DEFERRABLE)},
                                           {ITEM(CA_CONSTRAINT_NON_DEFERRABLE)}};
constexpr S_InfoName kCreateCharacterSet[] = {
    {ITEM(CCS_CREATE_CHARACTER_SET)}, {ITEM(CCS_COLLATE_CLAUSE)}, {ITEM(CCS_LIMITED_COLLATION)}};
constexpr S_InfoName kCreateCollation[] = {{ITEM(CCOL_CREATE_COLLATION)}};
constexpr S_InfoName kCreateDomain[] = {{ITEM(CDO_CREATE_DOMAIN)},
                                        {ITEM(CDO_DEFAULT)},
                                        {ITEM(CDO_CONSTRAINT)},
                                        {ITEM(CDO_COLLATION)},
                                        {ITEM(CDO_CONSTRAINT_NAME_DEFINITION)},
                                        {ITEM(CDO_CONSTRAINT_INITIALLY_DEFERRED)},
                                        {ITEM(CDO_CONSTRAINT_INITIALLY_IMMEDIATE)},
                                        {ITEM(CDO_CONSTRAINT_DEFERRABLE)},
                                        {ITEM(CDO_CONSTRAINT_NON_DEFERRABLE)}};
constexpr S_InfoName kCreateSchema[] = {
    {ITEM(CS_CREATE_SCHEMA)}, {ITEM(CS_AUTHORIZATION)}, {ITEM(CS_DEFAULT_CHARACTER_SET)}};
constexpr S_InfoName kCreateTable[] = {{ITEM(CT_CREATE_TABLE)},
                                       {ITEM(CT_COMMIT_PRESERVE)},
                                       {ITEM(CT_COMMIT_DELETE)},
                                       {ITEM(CT_GLOBAL_TEMPORARY)},
                                       {ITEM(CT_LOCAL_TEMPORARY)},
                                       {ITEM(CT_CONSTRAINT_INITIALLY_DEFERRED)},
                                       {ITEM(CT_CONSTRAINT_INITIALLY_IMMEDIATE)},
                                       {ITEM(CT_CONSTRAINT_DEFERRABLE)},
                                       {ITEM(CT_CONSTRAINT_NON_DEFERRABLE)},
                                       {ITEM(CT_COLUMN_CONSTRAINT)},
                                       {ITEM(CT_COLUMN_DEFAULT)},
                                       {ITEM(CT_COLUMN_COLLATION)},
                                       {ITEM(CT_TABLE_CONSTRAINT)},
                                       {ITEM(CT_CONSTRAINT_NAME_DEFINITION)}};
constexpr S_InfoName kCreateTranslation[] = {{ITEM(CTR_CREATE_TRANSLATION)}};
constexpr S_InfoName kCreateView[] = {
    {ITEM(CV_CREATE_VIEW)}, {ITEM(CV_CHECK_OPTION)}, {ITEM(CV_CASCADED)}, {ITEM(CV_LOCAL)}};
constexpr S_InfoName kCursorEnds[] = {{ITEM(CB_DELETE)}, {ITEM(CB_CLOSE)}, {ITEM(CB_PRESERVE)}};
constexpr S_InfoName kCursorSensitivity[] = {{ITEM(UNSPECIFIED)}, {ITEM(INSENSITIVE)}, {ITEM(SENSITIVE)}};
constexpr S_InfoName kDatetimeLiterals[] = {{ITEM(DL_SQL92_DATE)},
                                            {ITEM(DL_SQL92_TIME)},
                                            {ITEM(DL_SQL92_TIMESTAMP)},
                                            {ITEM(DL_SQL92_INTERVAL_YEAR)},
                                            {ITEM(DL_SQL92_INTERVAL_MONTH)},
                                            {ITEM(DL_SQL92_INTERVAL_DAY)},
                                            {ITEM(DL_SQL92_INTERVAL_HOUR)},
                                            {ITEM(DL_SQL92_INTERVAL_MINUTE)},
                                            {ITEM(DL_SQL92_INTERVAL_SECOND)},
                                            {ITEM(DL_SQL92_INTERVAL_YEAR_TO_MONTH)},
                                            {ITEM(DL_SQL92_INTERVAL_DAY_TO_HOUR)},
                                            {ITEM(DL_SQL92_INTERVAL_DAY_TO_MINUTE)},
                                            {ITEM(DL_SQL92_INTERVAL_DAY_TO_SECOND)},
                                            {ITEM(DL_SQL92_INTERVAL_HOUR_TO_MINUTE)},
                                            {ITEM(DL_SQL92_INTERVAL_HOUR_TO_SECOND)},
                                            {ITEM(DL_SQL92_INTERVAL_MINUTE_TO_SECOND)}};
constexpr S_InfoName kDdlIndex[] = {{ITEM(DI_CREATE_INDEX)}, {ITEM(DI_DROP_INDEX)}};
constexpr S_InfoName kIsolations[] = {
    {ITEM(TXN_READ_UNCOMMITTED)}, {ITEM(TXN_READ_COMMITTED)}, {ITEM(TXN_REPEATABLE_READ)}, {ITEM(TXN_SERIALIZABLE)}};
constexpr S_InfoName kDropAssertion[] = {{ITEM(DA_DROP_ASSERTION)}};
constexpr S_InfoName kDropCharacterSet[] = {{ITEM(DCS_DROP_CHARACTER_SET)}};
constexpr S_InfoName kDropCollation[] = {{ITEM(DC_DROP_COLLATION)}};
constexpr S_InfoName kDropDomain[] = {{ITEM(DD_DROP_DOMAIN)}, {ITEM(DD_RESTRICT)}, {ITEM(DD_CASCADE)}};
constexpr S_InfoName kDropSchema[] = {{ITEM(DS_DROP_SCHEMA)}, {ITEM(DS_RESTRICT)}, {ITEM(DS_CASCADE)}};
constexpr S_InfoName kDropTable[] = {{ITEM(DT_DROP_TABLE)}, {ITEM(DT_RESTRICT)}, {ITEM(DT_CASCADE)}};
constexpr S_InfoName kDropTranslation[] = {{ITEM(DTR_DROP_TRANSLATION)}};
constexpr S_InfoName kDropView[] = {{ITEM(DV_DROP_VIEW)}, {ITEM(DV_RESTRICT)}, {ITEM(DV_CASCADE)}};
constexpr S_InfoName kCursorAttributes1[] = {{ITEM(CA1_NEXT)},
                                             {ITEM(CA1_ABSOLUTE)},
                                             {ITEM(CA1_RELATIVE)},
                                             {ITEM(CA1_BOOKMARK)},
                                             {ITEM(CA1_LOCK_NO_CHANGE)},
                                             {ITEM(CA1_LOCK_EXCLUSIVE)},
                                             {ITEM(CA1_LOCK_UNLOCK)},
                                             {ITEM(CA1_POS_POSITION)},
                                             {ITEM(CA1_POS_UPDATE)},
                                             {ITEM(CA1_POS_DELETE)},
                                             {ITEM(CA1_POS_REFRESH)},
                                             {ITEM(CA1_POSITIONED_UPDATE)},
                                             {ITEM(CA1_POSITIONED_DELETE)},
                                             {ITEM(CA1_SELECT_FOR_UPDATE)},
                                             {ITEM(CA1_BULK_ADD)},
                                             {ITEM(CA1_BULK_UPDATE_BY_BOOKMARK)},
                                             {ITEM(CA1_BULK_DELETE_BY_BOOKMARK)},
                                             {ITEM(CA1_BULK_FETCH_BY_BOOKMARK)}};
constexpr S_InfoName kCursorAttributes2[] = {{ITEM(CA2_READ_ONLY_CONCURRENCY)},
                                             {ITEM(CA2_LOCK_CONCURRENCY)},
                                             {ITEM(CA2_OPT_ROWVER_CONCURRENCY)},
                                             {ITEM(CA2_OPT_VALUES_CONCURRENCY)},
                                             {ITEM(CA2_SENSITIVITY_ADDITIONS)},
                                             {ITEM(CA2_SENSITIVITY_DELETIONS)},
                                             {ITEM(CA2_SENSITIVITY_UPDATES)},
                                             {ITEM(CA2_MAX_ROWS_SELECT)},
                                             {ITEM(CA2_MAX_ROWS_INSERT)},
                                             {ITEM(CA2_MAX_ROWS_DELETE)},
                                             {ITEM(CA2_MAX_ROWS_UPDATE)},
                                             {ITEM(CA2_MAX_ROWS_CATALOG)},
                                             {ITEM(CA2_CRC_EXACT)},
                                             {ITEM(CA2_CRC_APPROXIMATE)},
                                             {ITEM(CA2_SIMULATE_NON_UNIQUE)},
                                             {ITEM(CA2_SIMULATE_TRY_UNIQUE)},
                                             {ITEM(CA2_SIMULATE_UNIQUE)}};
constexpr S_InfoName kFileUsage[] = {{ITEM(FILE_NOT_SUPPORTED)}, {ITEM(FILE_TABLE)}, {ITEM(FILE_CATALOG)}};
constexpr S_InfoName kGetdataExtensions[] = {
    {ITEM(GD_ANY_COLUMN)}, {ITEM(GD_ANY_ORDER)}, {ITEM(GD_BLOCK)}, {ITEM(GD_BOUND)}, {ITEM(GD_OUTPUT_PARAMS)}};
constexpr S_InfoName kGroupBy[] = {{ITEM(GB_NOT_SUPPORTED)},
                                   {ITEM(GB_GROUP_BY_EQUALS_SELECT)},
                                   {ITEM(GB_GROUP_BY_CONTAINS_SELECT)},
                                   {ITEM(GB_NO_RELATION)},
                                   {ITEM(GB_COLLATE)}};
constexpr S_InfoName kCases[] = {{ITEM(IC_UPPER)}, {ITEM(IC_LOWER)}, {ITEM(IC_SENSITIVE)}, {ITEM(IC_MIXED)}};
constexpr S_InfoName kIndexKeywords[] = {{ITEM(IK_NONE)}, {ITEM(IK_ASC)}, {ITEM(IK_DESC)}, {ITEM(IK_ALL)}};
constexpr S_InfoName kInfoSchemaViews[] = {{ITEM(ISV_ASSERTIONS)},
                                           {ITEM(ISV_CHARACTER_SETS)},
                                           {ITEM(ISV_CHECK_CONSTRAINTS)},
                                           {ITEM(ISV_COLLATIONS)},
                                           {ITEM(ISV_COLUMN_DOMAIN_USAGE)},
                                           {ITEM(ISV_COLUMN_PRIVILEGES)},
                                           {ITEM(ISV_COLUMNS)},
                                           {ITEM(ISV_CONSTRAINT_COLUMN_USAGE)},
                                           {ITEM(ISV_CONSTRAINT_TABLE_USAGE)},
                                           {ITEM(ISV_DOMAIN_CONSTRAINTS)},
                                           {ITEM(ISV_DOMAINS)},
                                           {ITEM(ISV_KEY_COLUMN_USAGE)},
                                           {ITEM(ISV_REFERENTIAL_CONSTRAINTS)},
                                           {ITEM(ISV_SCHEMATA)},
                                           {ITEM(ISV_SQL_LANGUAGES)},
                                           {ITEM(ISV_TABLE_CONSTRAINTS)},
                                           {ITEM(ISV_TABLE_PRIVILEGES)},
                                           {ITEM(ISV_TABLES)},
                                           {ITEM(ISV_TRANSLATIONS)},
                                           {ITEM(ISV_USAGE_PRIVILEGES)},
                                           {ITEM(ISV_VIEW_COLUMN_USAGE)},
                                           {ITEM(ISV_VIEW_TABLE_USAGE)},
                                           {ITEM(ISV_VIEWS)}};
constexpr S_InfoName kInsertStatement[] = {
    {ITEM(IS_INSERT_LITERALS)}, {ITEM(IS_INSERT_SEARCHED)}, {ITEM(IS_SELECT_INTO)}};
constexpr S_InfoName kNonNullableColumns[] = {{ITEM(NNC_NULL)}, {ITEM(NNC_NON_NULL)}};
constexpr S_InfoName kNullCollation[] = {{ITEM(NC_HIGH)}, {ITEM(NC_LOW)}, {ITEM(NC_START)}, {ITEM(NC_END)}};
constexpr S_InfoName kNumericFunctions[] = {
    {ITEM(FN_NUM_ABS)},     {ITEM(FN_NUM_ACOS)},    {ITEM(FN_NUM_ASIN)},  {ITEM(FN_NUM_ATAN)},    {ITEM(FN_NUM_ATAN2)},
    {ITEM(FN_NUM_CEILING)}, {ITEM(FN_NUM_COS)},     {ITEM(FN_NUM_COT)},   {ITEM(FN_NUM_EXP)},     {ITEM(FN_NUM_FLOOR)},
    {ITEM(FN_NUM_LOG)},     {ITEM(FN_NUM_MOD)},     {ITEM(FN_NUM_SIGN)},  {ITEM(FN_NUM_SIN)},     {ITEM(FN_NUM_SQRT)},
    {ITEM(FN_NUM_TAN)},     {ITEM(FN_NUM_PI)},      {ITEM(FN_NUM_RAND)},  {ITEM(FN_NUM_DEGREES)}, {ITEM(FN_NUM_LOG10)},
    {ITEM(FN_NUM_POWER)},   {ITEM(FN_NUM_RADIANS)}, {ITEM(FN_NUM_ROUND)}, {ITEM(FN_NUM_TRUNCATE)}};
constexpr S_InfoName kOdbcInterfaceConformance[] = {{ITEM(OIC_CORE)}, {ITEM(OIC_LEVEL1)}, {ITEM(OIC_LEVEL2)}};
constexpr S_InfoName kOjCapabilities[] = {{ITEM(OJ_LEFT)},
                                          {ITEM(OJ_RIGHT)},
                                          {ITEM(OJ_FULL)},
                                          {ITEM(OJ_NESTED)},
                                          {ITEM(OJ_NOT_ORDERED)},
                                          {ITEM(OJ_INNER)},
                                          {ITEM(OJ_ALL_COMPARISON_OPS)}};
constexpr S_InfoName kParamArrayRowCounts[] = {{ITEM(PARC_BATCH)}, {ITEM(PARC_NO_BATCH)}};
constexpr S_InfoName kParamArraySelects[] = {{ITEM(PAS_BATCH)}, {ITEM(PAS_NO_BATCH)}, {ITEM(PAS_NO_SELECT)}};
constexpr S_InfoName kPosOperations[] = {
    {ITEM(POS_POSITION)}, {ITEM(POS_REFRESH)}, {ITEM(POS_UPDATE)}, {ITEM(POS_DELETE)}, {ITEM(POS_ADD)}};
constexpr S_InfoName kSchemaUsage[] = {{ITEM(SU_DML_STATEMENTS)},
                                       {ITEM(SU_PROCEDURE_INVOCATION)},
                                       {ITEM(SU_TABLE_DEFINITION)},
                                       {ITEM(SU_INDEX_DEFINITION)},
                                       {ITEM(SU_PRIVILEGE_DEFINITION)}};
constexpr S_InfoName kScrollOptions[] = {
    {ITEM(SO_FORWARD_ONLY)}, {ITEM(SO_KEYSET_DRIVEN)}, {ITEM(SO_DYNAMIC)}, {ITEM(SO_MIXED)}, {ITEM(SO_STATIC)}};
constexpr S_InfoName kSqlConformance[] = {
    {ITEM(SC_SQL92_ENTRY)}, {ITEM(SC_FIPS127_2_TRANSITIONAL)}, {ITEM(SC_SQL92_INTERMEDIATE)}, {ITEM(SC_SQL92_FULL)}};
constexpr S_InfoName kSql92DatetimeFunctions[] = {
    {ITEM(SDF_CURRENT_DATE)}, {ITEM(SDF_CURRENT_TIME)}, {ITEM(SDF_CURRENT_TIMESTAMP)}};
constexpr S_InfoName kSql92ForeignKeyDeleteRule[] = {
    {ITEM(SFKD_CASCADE)}, {ITEM(SFKD_NO_ACTION)}, {ITEM(SFKD_SET_DEFAULT)}, {ITEM(SFKD_SET_NULL)}};
constexpr S_InfoName kSql92ForeignKeyUpdateRule[] = {
    {ITEM(SFKU_CASCADE)}, {ITEM(SFKU_NO_ACTION)}, {ITEM(SFKU_SET_DEFAULT)}, {ITEM(SFKU_SET_NULL)}};
constexpr S_InfoName kSql92Grant[] = {
    {ITEM(SG_USAGE_ON_DOMAIN)},      {ITEM(SG_USAGE_ON_CHARACTER_SET)}, {ITEM(SG_USAGE_ON_COLLATION)},
    {ITEM(SG_USAGE_ON_TRANSLATION)}, {ITEM(SG_WITH_GRANT_OPTION)},      {ITEM(SG_DELETE_TABLE)},
    {ITEM(SG_INSERT_TABLE)},         {ITEM(SG_INSERT_COLUMN)},          {ITEM(SG_REFERENCES_TABLE)},
    {ITEM(SG_REFERENCES_COLUMN)},    {ITEM(SG_SELECT_TABLE)},           {ITEM(SG_UPDATE_TABLE)},
    {ITEM(SG_UPDATE_COLUMN)}};
constexpr S_InfoName kSql92NumericValueFunctions[] = {{ITEM(SNVF_BIT_LENGTH)},       {ITEM(SNVF_CHAR_LENGTH)},
                                                      {ITEM(SNVF_CHARACTER_LENGTH)}, {ITEM(SNVF_EXTRACT)},
                                                      {ITEM(SNVF_OCTET_LENGTH)},     {ITEM(SNVF_POSITION)}};
constexpr S_InfoName kSql92Predicates[] = {{ITEM(SP_EXISTS)},
                                           {ITEM(SP_ISNOTNULL)},
                                           {ITEM(SP_ISNULL)},
                                           {ITEM(SP_MATCH_FULL)},
                                           {ITEM(SP_MATCH_PARTIAL)},
                                           {ITEM(SP_MATCH_UNIQUE_FULL)},
                                           {ITEM(SP_MATCH_UNIQUE_PARTIAL)},
                                           {ITEM(SP_OVERLAPS)},
                                           {ITEM(SP_UNIQUE)},
                                           {ITEM(SP_LIKE)},
                                           {ITEM(SP_IN)},
                                           {ITEM(SP_BETWEEN)},
                                           {ITEM(SP_COMPARISON)},
                                           {ITEM(SP_QUANTIFIED_COMPARISON)}};
constexpr S_InfoName kSql92RelationalJoinOperators[] = {{ITEM(SRJO_CORRESPONDING_CLAUSE)}, {ITEM(SRJO_CROSS_JOIN)},
                                                        {ITEM(SRJO_EXCEPT_JOIN)},          {ITEM(SRJO_FULL_OUTER_JOIN)},
                                                        {ITEM(SRJO_INNER_JOIN)},           {ITEM(SRJO_INTERSECT_JOIN)},
                                                        {ITEM(SRJO_LEFT_OUTER_JOIN)},      {ITEM(SRJO_NATURAL_JOIN)},
                                                        {ITEM(SRJO_RIGHT_OUTER_JOIN)},     {ITEM(SRJO_UNION_JOIN)}};
constexpr S_InfoName kSql92Revoke[] = {{ITEM(SR_USAGE_ON_DOMAIN)},    {ITEM(SR_USAGE_ON_CHARACTER_SET)},
                                       {ITEM(SR_USAGE_ON_COLLATION)}, {ITEM(SR_USAGE_ON_TRANSLATION)},
                                       {ITEM(SR_GRANT_OPTION_FOR)},   {ITEM(SR_CASCADE)},
                                       {ITEM(SR_RESTRICT)},           {ITEM(SR_DELETE_TABLE)},
                                       {ITEM(SR_INSERT_TABLE)},       {ITEM(SR_INSERT_COLUMN)},
                                       {ITEM(SR_REFERENCES_TABLE)},   {ITEM(SR_REFERENCES_COLUMN)},
                                       {ITEM(SR_SELECT_TABLE)},       {ITEM(SR_UPDATE_TABLE)},
                                       {ITEM(SR_UPDATE_COLUMN)}};
constexpr S_InfoName kSql92RowValueConstructor[] = {
    {ITEM(SRVC_VALUE_EXPRESSION)}, {ITEM(SRVC_NULL)}, {ITEM(SRVC_DEFAULT)}, {ITEM(SRVC_ROW_SUBQUERY)}};
constexpr S_InfoName kSql92StringFunctions[] = {
    {ITEM(SSF_CONVERT)},   {ITEM(SSF_LOWER)},     {ITEM(SSF_UPPER)},        {ITEM(SSF_SUBSTRING)},
    {ITEM(SSF_TRANSLATE)}, {ITEM(SSF_TRIM_BOTH)}, {ITEM(SSF_TRIM_LEADING)}, {ITEM(SSF_TRIM_TRAILING)}};
constexpr S_InfoName kSql92ValueExpressions[] = {
    {ITEM(SVE_CASE)}, {ITEM(SVE_CAST)}, {ITEM(SVE_COALESCE)}, {ITEM(SVE_NULLIF)}};
constexpr S_InfoName kStandardCliConformance[] = {{ITEM(SCC_XOPEN_CLI_VERSION1)}, {ITEM(SCC_ISO92_CLI)}};
constexpr S_InfoName kStringFunctions[] = {{ITEM(FN_STR_CONCAT)},       {ITEM(FN_STR_INSERT)},
                                           {ITEM(FN_STR_LEFT)},         {ITEM(FN_STR_LTRIM)},
                                           {ITEM(FN_STR_LENGTH)},       {ITEM(FN_STR_LOCATE)},
                                           {ITEM(FN_STR_LCASE)},        {ITEM(FN_STR_REPEAT)},
                                           {ITEM(FN_STR_REPLACE)},      {ITEM(FN_STR_RIGHT)},
                                           {ITEM(FN_STR_RTRIM)},        {ITEM(FN_STR_SUBSTRING)},
                                           {ITEM(FN_STR_UCASE)},        {ITEM(FN_STR_ASCII)},
                                           {ITEM(FN_STR_CHAR)},         {ITEM(FN_STR_DIFFERENCE)},
                                           {ITEM(FN_STR_LOCATE_2)},     {ITEM(FN_STR_SOUNDEX)},
                                           {ITEM(FN_STR_SPACE)},        {ITEM(FN_STR_BIT_LENGTH)},
                                           {ITEM(FN_STR_CHAR_LENGTH)},  {ITEM(FN_STR_CHARACTER_LENGTH)},
                                           {ITEM(FN_STR_OCTET_LENGTH)}, {ITEM(FN_STR_POSITION)}};
constexpr S_InfoName kSubqueries[] = {
    {ITEM(SQ_COMPARISON)}, {ITEM(SQ_EXISTS)}, {ITEM(SQ_IN)}, {ITEM(SQ_QUANTIFIED)}, {ITEM(SQ_CORRELATED_SUBQUERIES)}};
constexpr S_InfoName kSystemFunctions[] = {{ITEM(FN_SYS_USERNAME)}, {ITEM(FN_SYS_DBNAME)}, {ITEM(FN_SYS_IFNULL)}};
constexpr S_InfoName kIntervals[] = {{ITEM(FN_TSI_FRAC_SECOND)}, {ITEM(FN_TSI_SECOND)},  {ITEM(FN_TSI_MINUTE)},
                                     {ITEM(FN_TSI_HOUR)},        {ITEM(FN_TSI_DAY)},     {ITEM(FN_TSI_WEEK)},
                                     {ITEM(FN_TSI_MONTH)},       {ITEM(FN_TSI_QUARTER)}, {ITEM(FN_TSI_YEAR)}};
constexpr S_InfoName kTimedateFunctions[] = {
    {ITEM(FN_TD_NOW)},       {ITEM(FN_TD_CURDATE)},      {ITEM(FN_TD_DAYOFMONTH)},    {ITEM(FN_TD_DAYOFWEEK)},
    {ITEM(FN_TD_DAYOFYEAR)}, {ITEM(FN_TD_MONTH)},        {ITEM(FN_TD_QUARTER)},       {ITEM(FN_TD_WEEK)},
    {ITEM(FN_TD_YEAR)},      {ITEM(FN_TD_CURTIME)},      {ITEM(FN_TD_HOUR)},          {ITEM(FN_TD_MINUTE)},
    {ITEM(FN_TD_SECOND)},    {ITEM(FN_TD_TIMESTAMPADD)}, {ITEM(FN_TD_TIMESTAMPDIFF)}, {ITEM(FN_TD_DAYNAME)},
    {ITEM(FN_TD_MONTHNAME)}, {ITEM(FN_TD_CURRENT_DATE)}, {ITEM(FN_TD_CURRENT_TIME)},  {ITEM(FN_TD_CURRENT_TIMESTAMP)},
    {ITEM(FN_TD_EXTRACT)}};
constexpr S_InfoName kTxnCapable[] = {
    {ITEM(TC_NONE)}, {ITEM(TC_DML)}, {ITEM(TC_ALL)}, {ITEM(TC_DDL_COMMIT)}, {ITEM(TC_DDL_IGNORE)}};
constexpr S_InfoName kUnion[] = {{ITEM(U_UNION)}, {ITEM(U_UNION_ALL)}};

constexpr S_InfoItem kItems[] = {
    {ITEM(ACCESSIBLE_PROCEDURES), Kind::Text},
    {ITEM(ACCESSIBLE_TABLES), Kind::Text},
    {ITEM(ACTIVE_ENVIRONMENTS), Kind::Short},
    {ITEM(AGGREGATE_FUNCTIONS), Kind::Long, kAggregateFunctions},
    {ITEM(ALTER_DOMAIN), Kind::Long, kAlterDomain},
    {ITEM(ALTER_TABLE), Kind::Long, kAlterTable},
    {ITEM(ASYNC_MODE), Kind::Long, kAsyncMode, true},
    {ITEM(BATCH_ROW_COUNT), Kind::Long, kBatchRowCount},
    {ITEM(BATCH_SUPPORT), Kind::Long, kBatchSupport},
    {ITEM(BOOKMARK_PERSISTENCE), Kind::Long, kBookmarkPersistence},
    {ITEM(CATALOG_LOCATION), Kind::Short, kCatalogLocation, true},
    {ITEM(CATALOG_NAME), Kind::Text},
    {ITEM(CATALOG_NAME_SEPARATOR), Kind::Text},
    {ITEM(CATALOG_TERM), Kind::Text},
    {ITEM(CATALOG_USAGE), Kind::Long, kCatalogUsage},
    {ITEM(COLLATION_SEQ), Kind::Text},
    {ITEM(COLUMN_ALIAS), Kind::Text},
    {ITEM(CONCAT_NULL_BEHAVIOR), Kind::Short, kConcatNullBehavior, true},
    {ITEM(CONVERT_BIGINT), Kind::Long, kConversions},
    {ITEM(CONVERT_BINARY), Kind::Long, kConversions},
    {ITEM(CONVERT_BIT), Kind::Long, kConversions},
    {ITEM(CONVERT_CHAR), Kind::Long, kConversions},
    {ITEM(CONVERT_GUID), Kind::Long, kConversions},
    {ITEM(CONVERT_DATE), Kind::Long, kConversions},
    {ITEM(CONVERT_DECIMAL), Kind::Long, kConversions},
    {ITEM(CONVERT_DOUBLE), Kind::Long, kConversions},
    {ITEM(CONVERT_FLOAT), Kind::Long, kConversions},
    {ITEM(CONVERT_INTEGER), Kind::Long, kConversions},
    {ITEM(CONVERT_INTERVAL_YEAR_MONTH), Kind::Long, kConversions},
    {ITEM(CONVERT_INTERVAL_DAY_TIME), Kind::Long, kConversions},
    {ITEM(CONVERT_LONGVARBINARY), Kind::Long, kConversions},
    {ITEM(CONVERT_LONGVARCHAR), Kind::Long, kConversions},
    {ITEM(CONVERT_NUMERIC), Kind::Long, kConversions},
    {ITEM(CONVERT_REAL), Kind::Long, kConversions},
    {ITEM(CONVERT_SMALLINT), Kind::Long, kConversions},
    {ITEM(CONVERT_TIME), Kind::Long, kConversions},
    {ITEM(CONVERT_TIMESTAMP), Kind::Long, kConversions},
    {ITEM(CONVERT_TINYINT), Kind::Long, kConversions},
    {ITEM(CONVERT_VARBINARY), Kind::Long, kConversions},
    {ITEM(CONVERT_VARCHAR), Kind::Long, kConversions},
    {ITEM(CONVERT_FUNCTIONS), Kind::Long, kConvertFunctions},
    {ITEM(CORRELATION_NAME), Kind::Short, kCorrelationName, true},
    {ITEM(CREATE_ASSERTION), Kind::Long, kCreateAssertion},
    {ITEM(CREATE_CHARACTER_SET), Kind::Long, kCreateCharacterSet},
    {ITEM(CREATE_COLLATION), Kind::Long, kCreateCollation},
    {ITEM(CREATE_DOMAIN), Kind::Long, kCreateDomain},
    {ITEM(CREATE_SCHEMA), Kind::Long, kCreateSchema},
    {ITEM(CREATE_TABLE), Kind::Long, kCreateTable},
    {ITEM(CREATE_TRANSLATION), Kind::Long, kCreateTranslation},
    {ITEM(CREATE_VIEW), Kind::Long, kCreateView},
    {ITEM(CURSOR_COMMIT_BEHAVIOR), Kind::Short, kCursorEnds, true},
    {ITEM(CURSOR_ROLLBACK_BEHAVIOR), Kind::Short, kCursorEnds, true},
    {ITEM(CURSOR_SENSITIVITY), Kind::Long, kCursorSensitivity, true},
    {ITEM(DATA_SOURCE_NAME), Kind::Text},
    {ITEM(DATA_SOURCE_READ_ONLY), Kind::Text},
    {ITEM(DATABASE_NAME), Kind::Text},
    {ITEM(DATETIME_LITERALS), Kind::Long, kDatetimeLiterals},
    {ITEM(DBMS_NAME), Kind::Text},
    {ITEM(DBMS_VER), Kind::Text},
    {ITEM(DDL_INDEX), Kind::Long, kDdlIndex},
    {ITEM(DEFAULT_TXN_ISOLATION), Kind::Long, kIsolations},
    {ITEM(DESCRIBE_PARAMETER), Kind::Text},
    {ITEM(DM_VER), Kind::Text},
    {ITEM(DRIVER_NAME), Kind::Text},
    {ITEM(DRIVER_ODBC_VER), Kind::Text},
    {ITEM(DRIVER_VER), Kind::Text},
    {ITEM(DROP_ASSERTION), Kind::Long, kDropAssertion},
    {ITEM(DROP_CHARACTER_SET), Kind::Long, kDropCharacterSet},
    {ITEM(DROP_COLLATION), Kind::Long, kDropCollation},
    {ITEM(DROP_DOMAIN), Kind::Long, kDropDomain},
    {ITEM(DROP_SCHEMA), Kind::Long, kDropSchema},
    {ITEM(DROP_TABLE), Kind::Long, kDropTable},
    {ITEM(DROP_TRANSLATION), Kind::Long, kDropTranslation},
    {ITEM(DROP_VIEW), Kind::Long, kDropView},
    {ITEM(DYNAMIC_CURSOR_ATTRIBUTES1), Kind::Long, kCursorAttributes1},
    {ITEM(DYNAMIC_CURSOR_ATTRIBUTES2), Kind::Long, kCursorAttributes2},
    {ITEM(EXPRESSIONS_IN_ORDERBY), Kind::Text},
    {ITEM(FILE_USAGE), Kind::Short, kFileUsage, true},
    {ITEM(FORWARD_ONLY_CURSOR_ATTRIBUTES1), Kind::Long, kCursorAttributes1},
    {ITEM(FORWARD_ONLY_CURSOR_ATTRIBUTES2), Kind::Long, kCursorAttributes2},
    {ITEM(GETDATA_EXTENSIONS), Kind::Long, kGetdataExtensions},
    {ITEM(GROUP_BY), Kind::Short, kGroupBy, true},
    {ITEM(IDENTIFIER_CASE), Kind::Short, kCases, true},
    {ITEM(IDENTIFIER_QUOTE_CHAR), Kind::Text},
    {ITEM(INDEX_KEYWORDS), Kind::Long, kIndexKeywords, true},
    {ITEM(INFO_SCHEMA_VIEWS), Kind::Long, kInfoSchemaViews},
    {ITEM(INSERT_STATEMENT), Kind::Long, kInsertStatement},
    {ITEM(INTEGRITY), Kind::Text},
    {ITEM(KEYSET_CURSOR_ATTRIBUTES1), Kind::Long, kCursorAttributes1},
    {ITEM(KEYSET_CURSOR_ATTRIBUTES2), Kind::Long, kCursorAttributes2},
    {ITEM(KEYWORDS), Kind::Text},
    {ITEM(LIKE_ESCAPE_CLAUSE), Kind::Text},
    {ITEM(MAX_ASYNC_CONCURRENT_STATEMENTS), Kind::Long},
    {ITEM(MAX_BINARY_LITERAL_LEN), Kind::Long},
    {ITEM(MAX_CATALOG_NAME_LEN), Kind::Short},
    {ITEM(MAX_CHAR_LITERAL_LEN), Kind::Long},
    {ITEM(MAX_COLUMN_NAME_LEN), Kind::Short},
    {ITEM(MAX_COLUMNS_IN_GROUP_BY), Kind::Short},
    {ITEM(MAX_COLUMNS_IN_INDEX), Kind::Short},
    {ITEM(MAX_COLUMNS_IN_ORDER_BY), Kind::Short},
    {ITEM(MAX_COLUMNS_IN_SELECT), Kind::Short},
    {ITEM(MAX_COLUMNS_IN_TABLE), Kind::Short},
    {ITEM(MAX_CONCURRENT_ACTIVITIES), Kind::Short},
    {ITEM(MAX_CURSOR_NAME_LEN), Kind::Short},
    {ITEM(MAX_DRIVER_CONNECTIONS), Kind::Short},
    {ITEM(MAX_IDENTIFIER_LEN), Kind::Short},
    {ITEM(MAX_INDEX_SIZE), Kind::Long},
    {ITEM(MAX_PROCEDURE_NAME_LEN), Kind::Short},
    {ITEM(MAX_ROW_SIZE), Kind::Long},
    {ITEM(MAX_ROW_SIZE_INCLUDES_LONG), Kind::Text},
    {ITEM(MAX_SCHEMA_NAME_LEN), Kind::Short},
    {ITEM(MAX_STATEMENT_LEN), Kind::Long},
    {ITEM(MAX_TABLE_NAME_LEN), Kind::Short},
    {ITEM(MAX_TABLES_IN_SELECT), Kind::Short},
    {ITEM(MAX_USER_NAME_LEN), Kind::Short},
    {ITEM(MULT_RESULT_SETS), Kind::Text},
    {ITEM(MULTIPLE_ACTIVE_TXN), Kind::Text},
    {ITEM(NEED_LONG_DATA_LEN), Kind::Text},
    {ITEM(NON_NULLABLE_COLUMNS), Kind::Short, kNonNullableColumns, true},
    {ITEM(NULL_COLLATION), Kind::Short, kNullCollation, true},
    {ITEM(NUMERIC_FUNCTIONS), Kind::Long, kNumericFunctions},
    {ITEM(ODBC_INTERFACE_CONFORMANCE), Kind::Long, kOdbcInterfaceConformance, true},
    {ITEM(ODBC_VER), Kind::Text},
    {ITEM(OJ_CAPABILITIES), Kind::Long, kOjCapabilities},
    {ITEM(ORDER_BY_COLUMNS_IN_SELECT), Kind::Text},
    {ITEM(PARAM_ARRAY_ROW_COUNTS), Kind::Long, kParamArrayRowCounts, true},
    {ITEM(PARAM_ARRAY_SELECTS), Kind::Long, kParamArraySelects, true},
    {ITEM(PROCEDURE_TERM), Kind::Text},
    {ITEM(PROCEDURES), Kind::Text},
    {ITEM(POS_OPERATIONS), Kind::Long, kPosOperations},
    {ITEM(QUOTED_IDENTIFIER_CASE), Kind::Short, kCases, true},
    {ITEM(ROW_UPDATES), Kind::Text},
    {ITEM(SCHEMA_TERM), Kind::Text},
    {ITEM(SCHEMA_USAGE), Kind::Long, kSchemaUsage},
    {ITEM(SCROLL_OPTIONS), Kind::Long, kScrollOptions},
    {ITEM(SEARCH_PATTERN_ESCAPE), Kind::Text},
    {ITEM(SERVER_NAME), Kind::Text},
    {ITEM(SPECIAL_CHARACTERS), Kind::Text},
    {ITEM(SQL_CONFORMANCE), Kind::Long, kSqlConformance},
    {ITEM(SQL92_DATETIME_FUNCTIONS), Kind::Long, kSql92DatetimeFunctions},
    {ITEM(SQL92_FOREIGN_KEY_DELETE_RULE), Kind::Long, kSql92ForeignKeyDeleteRule},
    {ITEM(SQL92_FOREIGN_KEY_UPDATE_RULE), Kind::Long, kSql92ForeignKeyUpdateRule},
    {ITEM(SQL92_GRANT), Kind::Long, kSql92Grant},
    {ITEM(SQL92_NUMERIC_VALUE_FUNCTIONS), Kind::Long, kSql92NumericValueFunctions},
    {ITEM(SQL92_PREDICATES), Kind::Long, kSql92Predicates},
    {ITEM(SQL92_RELATIONAL_JOIN_OPERATORS), Kind::Long, kSql92RelationalJoinOperators},
    {ITEM(SQL92_REVOKE), Kind::Long, kSql92Revoke},
    {ITEM(SQL92_ROW_VALUE_CONSTRUCTOR), Kind::Long, kSql92RowValueConstructor},
    {ITEM(SQL92_STRING_FUNCTIONS), Kind::Long, kSql92StringFunctions},
    {ITEM(SQL92_VALUE_EXPRESSIONS), Kind::Long, kSql92ValueExpressions},
    {ITEM(STANDARD_CLI_CONFORMANCE), Kind::Long, kStandardCliConformance},
    {ITEM(STATIC_CURSOR_ATTRIBUTES1), Kind::Long, kCursorAttributes1},
    {ITEM(STATIC_CURSOR_ATTRIBUTES2), Kind::Long, kCursorAttributes2},
    {ITEM(STRING_FUNCTIONS), Kind::Long, kStringFunctions},
    {ITEM(SUBQUERIES), Kind::Long, kSubqueries},
    {ITEM(SYSTEM_FUNCTIONS), Kind::Long, kSystemFunctions},
    {ITEM(TABLE_TERM), Kind::Text},
    {ITEM(TIMEDATE_ADD_INTERVALS), Kind::Long, kIntervals},
    {ITEM(TIMEDATE_DIFF_INTERVALS), Kind::Long, kIntervals},
    {ITEM(TIMEDATE_FUNCTIONS), Kind::Long, kTimedateFunctions},
    {ITEM(TXN_CAPABLE), Kind::Short, kTxnCapable, true},
    {ITEM(TXN_ISOLATION_OPTION), Kind::Long, kIsolations},
    {ITEM(UNION), Kind::Long, kUnion},
    {ITEM(USER_NAME), Kind::Text},
    {ITEM(XOPEN_CLI_YEAR), Kind::Text},
};
#undef ITEM

template <class Number> bool ReadNumber(SQLHDBC connection, SQLUSMALLINT type, int32_t& value)
{
    Number number = 0;
    const bool isKnown = IsSqlSuccess(SQLGetInfoW(connection, type, &number, sizeof number, nullptr));
    value = static_cast<int32_t>(number);
    return isKnown;
}

bool IsMeant(const S_InfoItem& item, const S_InfoName& name, int32_t value)
{
    const auto bits = static_cast<uint32_t>(name.value);
    return item.isChoice ? name.value == value : (static_cast<uint32_t>(value) & bits) != 0;
}

void WriteItem(C_XmlString& xml, const S_InfoItem& item, const C_StringU& value, int32_t number)
{
    C_StringList attributes;
    for (const char16_t* text : {u"Name", item.name, u"Type", item.kind == Kind::Text ? u"String" : u"Numeric"})
        attributes.Add(C_StringU(text));
    xml.WriteStartTagWithAttributes(u"Info", attributes);
    xml.WriteElementU(u"Value", value, true);
    for (const S_InfoName& name : item.names)
        if (IsMeant(item, name, number))
            xml.WriteElementTextU(u"Text", name.name);
    xml.WriteEndTag(u"Info");
}

} // namespace

// Leaves out the questions that the driver does not answer.
bool C_ODBC_NoInt::GetInfoXml(int32_t id, C_StringU& text)
{
    const ODBC_Context* const context = FindContext(id);
    if (!context)
        return false;
    C_XmlString xml;
    xml.WriteStartTag(u"ODBC");
    for (const S_InfoItem& item : kItems) {
        int32_t number = 0;
        C_StringU value;
        bool isKnown = false;
        if (item.kind == Kind::Text) {
            isKnown = IsSqlSuccess(context->texts.GetInfo(context->connection, item.type, value));
        } else {
            isKnown = item.kind == Kind::Short ? ReadNumber<SQLUSMALLINT>(context->connection, item.type, number)
                                               : ReadNumber<SQLUINTEGER>(context->connection, item.type, number);
            value.Format(u"%i", number);
        }
        if (isKnown)
            WriteItem(xml, item, value, number);
    }
    xml.WriteEndTag(u"ODBC");
    text = xml.GetString();
    return true;
}

} // namespace client
