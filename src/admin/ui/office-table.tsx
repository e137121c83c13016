import './office-table.css';
import { Badge, type BadgeProps, Modal, Table } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

interface OfficeTableProps {
  label: string;
  /** The titles of the columns; those of figures stand at the right. */
  columns: readonly (ReactNode | { figure: ReactNode })[];
  /** The text in place of rows when there are none. */
  nothing?: ReactNode;
  /** The rows, or nothing. */
  children?: ReactNode;
  sums?: ReactNode;
}

const isFigure = (column: OfficeTableProps['columns'][number]): column is { figure: ReactNode } =>
  typeof column === 'object' && column !== null && 'figure' in column;

/** Records as rows of a table. */
export const OfficeTable = observer(({ label, columns, nothing, children, sums }: OfficeTableProps) => (
  <div className="office-table">
    <Table verticalSpacing="xs" aria-label={label}>
      <Table.Thead>
        <Table.Tr>
          {columns.map((column, i) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: columns never change their places.
            <Table.Th key={i} className={isFigure(column) ? 'figure' : undefined}>
              {isFigure(column) ? column.figure : column}
            </Table.Th>
          ))}
        </Table.Tr>
      </Table.Thead>
      <Table.Tbody>
        {nothing ? (
          <Table.Tr>
            <Table.Td colSpan={columns.length} className="nothing">
              {nothing}
            </Table.Td>
          </Table.Tr>
        ) : (
          children
        )}
      </Table.Tbody>
      {sums && <Table.Tfoot>{sums}</Table.Tfoot>}
    </Table>
  </div>
));

interface TableDialogProps extends Omit<OfficeTableProps, 'label'> {
  id: string;
  title: string;
  isOpen: boolean;
  close(): void;
}

/** A dialog with the table of one record's parts. */
export const TableDialog = observer(({ id, title, isOpen, close, ...table }: TableDialogProps) => (
  <Modal id={id} opened={isOpen} onClose={close} title={title} size="lg">
    <OfficeTable label={title} {...table} />
  </Modal>
));

/** A cell with a number. */
export const Figure = observer(({ children }: { children?: ReactNode }) => (
  <Table.Td className="figure">{children}</Table.Td>
));

/** A short word about a record, such as "Test". */
export const Label = observer((badge: BadgeProps & { children: ReactNode }) => (
  <Badge variant="light" c="gray.9" tt="none" fw={600} miw="max-content" {...badge} />
));
