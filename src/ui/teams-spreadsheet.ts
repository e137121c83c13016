/*
 * Turns the logins of teams into an Excel workbook and offers it as a download. The library that
 * writes it is loaded only when a workbook is asked for.
 */
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n, textsReady } from '#core/i18n/i18n.ts';
import { loadPatiently } from '#platform/client/load-patiently.ts';
import { saveFile } from './save-file.ts';

interface TeamLogin {
  teamName: string;
  teamPlayerCount?: number | string;
  teamPIN?: string;
  teamAccessCode?: string;
}

/** The logins of a group's teams as a workbook: a row of headers, then a row a team. */
export async function teamsSpreadsheet(teams: readonly TeamLogin[]): Promise<Blob> {
  const { default: writeExcelFile } = await loadPatiently(() => import('write-excel-file/universal'), {
    givesUp: true,
  });
  // The headers are translated right below, so the texts of the `hosts` group have to be there
  // first.
  await textsReady('hosts');
  const headers = [
    i18n.__('new_player_teamname_caption'),
    i18n.__('gameleader_scores_player_count'),
    i18n.__('gameleader_settings_batch_team_pincode'),
    i18n.__('gameleader_settings_batch_team_access_code'),
  ];
  // The order of the cells has to match the headers and the column widths.
  const rows = teams.map(team => [team.teamName, team.teamPlayerCount, team.teamPIN, team.teamAccessCode]);
  // The range covers the header and all teams: three teams give A1:D4.
  const filter = `<autoFilter ref="A1:D${teams.length + 1}"/>`;
  const autoFilter = {
    files: {
      transform: {
        'xl/worksheets/sheet{id}.xml': {
          // The filter goes directly behind the sheet's data, whether that element has a closing
          // tag or is empty, because the format prescribes the order of elements.
          transform: (sheet: string) => sheet.replace(/<\/sheetData>|<sheetData\/>/, end => end + filter),
        },
      },
    },
  };
  const columns = [{ width: 32 }, { width: 14 }, { width: 10 }, { width: 16 }];
  return writeExcelFile([headers, ...rows], { sheet: fixed.loginsSheet, columns }, { features: [autoFilter] }).toBlob();
}

/** Downloads the logins of a group's teams as a spreadsheet with the group's name. */
export async function createTeamsExcel(teams: readonly TeamLogin[], groupName: string): Promise<void> {
  try {
    saveFile(await teamsSpreadsheet(teams), `${groupName}.xlsx`);
  } catch (reason) {
    // The caller isn't told of a failure: the promise resolves although no file was saved.
    console.error('XLSX could not be loaded', reason);
  }
}
